// Units that also show through what covers them: UnitShaderHidden draws them there before.
#pragma depth test write
#include light.glsl
#include unit.glsl

void main()
{
    color = lit(unit(0.0), worldPoint);
}
