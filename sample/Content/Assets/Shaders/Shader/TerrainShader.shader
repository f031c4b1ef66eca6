// The ground: each piece's picture gives only its shape.
#include light.glsl
#include ground.glsl

void main()
{
    color = lit(ground(texture(_MainTex, uv).a), worldPoint);
}
