// Mixes the colours of two times of day and of two effects into the ones that are used, square by square.
#pragma blend none
#include light.glsl

uniform sampler2D LutNowTextureGlobal;
uniform sampler2D LutNextTextureGlobal;
uniform sampler2D LutEffectNowTextureGlobal;
uniform sampler2D LutEffectNextTextureGlobal;
uniform float LevelFloatGlobal;
uniform float LevelEffectFloatGlobal;

void main()
{
    vec2 pixel = floor(uv * vec2(1024, 32));
    vec3 old = vec3(mod(pixel.x, 32.0), pixel.y, floor(pixel.x / 32.0)) / 31.0;
    vec3 daylight = mix(colorFrom(LutNowTextureGlobal, old), colorFrom(LutNextTextureGlobal, old), LevelFloatGlobal);
    vec3 effect = mix(colorFrom(LutEffectNowTextureGlobal, old), colorFrom(LutEffectNextTextureGlobal, old), LevelFloatGlobal);
    color = vec4(mix(daylight, effect, LevelEffectFloatGlobal), 1);
}
