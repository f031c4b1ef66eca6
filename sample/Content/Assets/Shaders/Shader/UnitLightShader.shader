// A soft round light, drawn into the light mask.
#pragma blend add
#include flame.glsl

uniform vec4 _colour = vec4(1);
uniform float _localScale = 1.0;
uniform float _radius = 1.0;
uniform float _falloff = 1.0;
uniform float _logf_intensity;

// Above 1 where it is darker than at dusk.
uniform float LampGlobal;

void main()
{
    float distance = length(objectPoint.xy) * _localScale;
    float strength = clamp(1.0 - distance / max(_radius * flicker(), 0.01), 0.0, 1.0);
    strength = pow(strength, max(_falloff, 0.05));

    // Beside the light itself the mask tells where lights are; both are multiplied with the last part.
    color = vec4(_colour.rgb * exp(_logf_intensity) * max(LampGlobal, 1.0), strength);
}
