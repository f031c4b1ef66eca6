// Strips of waves along the shore.
#include light.glsl

void main()
{
    color = lit(texture(_MainTex, uv) * vertexColor, worldPoint);
}

#pragma vertex
uniform float _WaveSpeedPart;
uniform float _WaveHeightPart;

void main()
{
    place(position + vec3(0, 0.15 * sin(_WaveSpeedPart + _WaveHeightPart), 0));
}
