// Blurs in one direction: across first, then up and down.
#pragma blend none

// From one sample to the next, in texture coordinates.
uniform vec2 _BlurStep;

// A bell curve; all nine samples together make one.
const float weights[5] = float[](0.204, 0.180, 0.124, 0.066, 0.028);

void main()
{
    color = texture(_MainTex, uv) * weights[0];
    for (int i = 1; i < 5; i++)
        color += (texture(_MainTex, uv + _BlurStep * i) + texture(_MainTex, uv - _BlurStep * i)) * weights[i];
}
