// The air around a flame, brighter in the dark. Light on light never gets whiter than white.
#pragma blend premultiplied
#pragma depth test
#include flame.glsl

uniform float LampGlobal;

void main()
{
    vec4 glow = texture(_MainTex, uv) * vertexColor;
    float strength = glow.a * min(LampGlobal, 1.0) * flicker();
    color = vec4(glow.rgb * strength, 0.6 * strength);
}
