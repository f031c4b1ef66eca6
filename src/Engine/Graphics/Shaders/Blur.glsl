// Blurs in a single direction. Used twice, first horizontally and then vertically.
#pragma blend none

// The distance between two samples, in texture coordinates.
uniform vec2 _BlurStep;

// A bell curve. The weights of all nine samples add up to 1.
const float weights[5] = float[](0.204, 0.180, 0.124, 0.066, 0.028);

void main()
{
    color = texture(_MainTex, uv) * weights[0];
    for (int i = 1; i < 5; i++)
        color += (texture(_MainTex, uv + _BlurStep * i) + texture(_MainTex, uv - _BlurStep * i)) * weights[i];
}
