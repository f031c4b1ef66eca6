// Units as they usually look: lit as the ground at their feet.
#pragma depth test write
#include light.glsl
#include unit.glsl

void main()
{
    color = lit(unit(0.0), worldOrigin);
}
