// The ground: the piece gives its shape and border, the surface all else.
#include light.glsl
#include ground.glsl

void main()
{
    color = lit(shaded(ground(texture(_MainTex, bentPiece()))), worldPoint);
}
