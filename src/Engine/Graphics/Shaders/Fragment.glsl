#version 330 core
// Goes before the fragment stage of every shader. Values that differ from object to object are declared "own" in place of
// "uniform": then all these objects are drawn at once.

// The point of the texture; 0,0 is its bottom left.
in vec2 uv;
in vec4 vertexColor;

// Where this pixel is, seen from the object and in the world, and where the object stands.
in vec3 objectPoint;
in vec3 worldPoint;
in vec3 worldOrigin;

out vec4 color;

uniform sampler2D _MainTex;

// The pictures of the objects that are drawn at once, and which one this object has.
uniform sampler2D _Pictures[8];
flat in int pictureNumber;

// The same as texture(_MainTex, point), but objects with different pictures can be drawn at once.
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

