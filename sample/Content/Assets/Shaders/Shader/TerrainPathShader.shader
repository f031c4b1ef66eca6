// Trodden paths.
#include light.glsl
#include ground.glsl
#include road.glsl

void main()
{
    color = road();
}
