#version 330 core
// Inserted before every vertex shader, which has to call "place" with the vertex position.
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 texturePoint;
layout(location = 2) in vec4 color;

// The index of the object's values in _Objects, which contains those of all objects in the draw call.
layout(location = 3) in int object;
uniform samplerBuffer _Objects;

// Scale in xy and offset in zw.
uniform vec4 _MainTex_ST = vec4(1, 1, 0, 0);

out vec2 uv;
out vec4 vertexColor;
out vec3 objectPoint;
out vec3 worldPoint;
out vec3 worldOrigin;
flat out int pictureNumber;

void takeOwnValues(int first);

mat4 matrixAt(int first)
{
    return mat4(texelFetch(_Objects, first), texelFetch(_Objects, first + 1),
        texelFetch(_Objects, first + 2), texelFetch(_Objects, first + 3));
}

void place(vec3 point)
{
    mat4 objectToScreen = matrixAt(object);
    mat4 objectToWorld = matrixAt(object + 4);

    // This element of the matrix isn't needed, so it contains the texture's index.
    pictureNumber = int(objectToWorld[0].w);
    takeOwnValues(object + 8);

    uv = texturePoint * _MainTex_ST.xy + _MainTex_ST.zw;
    vertexColor = color;
    objectPoint = point;
    worldPoint = (objectToWorld * vec4(point, 1)).xyz;
    worldOrigin = objectToWorld[3].xyz;
    gl_Position = objectToScreen * vec4(point, 1);
}
