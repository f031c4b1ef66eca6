// Units as they usually look: lit as the ground behind each part, so that light falls softly over what is tall.
#pragma depth test write
#include light.glsl
#include unit.glsl

void main()
{
    color = lit(unit(0.0), worldPoint);
}
