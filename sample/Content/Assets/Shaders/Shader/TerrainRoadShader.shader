// Paths and roads: a strip that is laid along them, with its sides drawn.
#include light.glsl

void main()
{
    color = shaded(lit(texture(_MainTex, uv), worldPoint));
}
