// The sea: it sways, and at high quality its shore is soft.
#include light.glsl

uniform sampler2D _SurfaceTex;
uniform float _Seconds;
uniform bool OCEANBLEND;

void main()
{
    vec2 swaying = worldPoint.xz / 16.0 + 0.02 * sin(_Seconds + worldPoint.zx);
    float shape = texture(_MainTex, uv).a;
    float alpha = OCEANBLEND ? smoothstep(0.2, 0.8, shape) : step(0.5, shape);
    color = lit(vec4(texture(_SurfaceTex, swaying).rgb, alpha), worldPoint);
}
