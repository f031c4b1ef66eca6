// Paved roads.
#include light.glsl
#include road.glsl

void main()
{
    color = road();
}
