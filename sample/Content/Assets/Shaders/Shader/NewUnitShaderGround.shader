// What lies flat on the ground, lit at each point.
#pragma depth test
#include light.glsl
#include unit.glsl

void main()
{
    color = lit(unit(0.0), worldPoint);
}
