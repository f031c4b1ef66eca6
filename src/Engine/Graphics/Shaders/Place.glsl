#version 330 core
// Goes before every vertex stage, which calls "place" with the point of the object.
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 texturePoint;
layout(location = 2) in vec4 color;

uniform mat4 objectToScreen;
uniform mat4 objectToWorld;

// Scale in xy and offset in zw.
uniform vec4 _MainTex_ST = vec4(1, 1, 0, 0);

out vec2 uv;
out vec4 vertexColor;
out vec3 objectPoint;
out vec3 worldPoint;
out vec3 worldOrigin;

void place(vec3 point)
{
    uv = texturePoint * _MainTex_ST.xy + _MainTex_ST.zw;
    vertexColor = color;
    objectPoint = point;
    worldPoint = (objectToWorld * vec4(point, 1)).xyz;
    worldOrigin = objectToWorld[3].xyz;
    gl_Position = objectToScreen * vec4(point, 1);
}
