// Trodden paths.
#include light.glsl
#include road.glsl

void main()
{
    color = road();
}
