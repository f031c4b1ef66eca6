// Paths, whose sides are drawn.
#include light.glsl
#include ground.glsl

void main()
{
    color = lit(ground(texture(_MainTex, uv).a), worldPoint);
}
