#version 330 core
// Inserted before every fragment shader. Values that differ between objects can be declared with "own" instead of "uniform".
// Their objects then share a draw call.

// Texture coordinates. 0,0 is the bottom left.
in vec2 uv;
in vec4 vertexColor;

// The position of this pixel in object and world coordinates, and the position of the object.
in vec3 objectPoint;
in vec3 worldPoint;
in vec3 worldOrigin;

out vec4 color;

uniform sampler2D _MainTex;

// The textures of all objects in the draw call, and the index of this object's texture.
uniform sampler2D _Pictures[8];
flat in int pictureNumber;

// The same as texture(_MainTex, point), but objects with different textures can share a draw call.
vec4 mainPicture(vec2 point)
{
    switch (pictureNumber)
    {
        case 0: return texture(_Pictures[0], point);
        case 1: return texture(_Pictures[1], point);
        case 2: return texture(_Pictures[2], point);
        case 3: return texture(_Pictures[3], point);
        case 4: return texture(_Pictures[4], point);
        case 5: return texture(_Pictures[5], point);
        case 6: return texture(_Pictures[6], point);
        default: return texture(_Pictures[7], point);
    }
}

