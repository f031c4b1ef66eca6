// Highlighted units.
#pragma depth test write
#include light.glsl
#include unit.glsl

void main()
{
    color = lit(unit(0.5), worldPoint);
}
