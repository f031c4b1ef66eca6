#version 330 core
// Goes before the fragment stage of every shader.

// The point of the texture; 0,0 is its bottom left.
in vec2 uv;
in vec4 vertexColor;

// Where this pixel is, seen from the object and in the world, and where the object stands.
in vec3 objectPoint;
in vec3 worldPoint;
in vec3 worldOrigin;

out vec4 color;

uniform sampler2D _MainTex;

