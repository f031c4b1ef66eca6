// Roads, with soft sides.
#include light.glsl
#include ground.glsl

void main()
{
    float toSide = min(uv.x, 1.0 - uv.x);
    color = lit(ground(smoothstep(0.0, 0.15, toSide)), worldPoint);
}
