// The same in plain colours.
#pragma depth test write
#include unit.glsl

void main()
{
    color = unit(0.0);
}
