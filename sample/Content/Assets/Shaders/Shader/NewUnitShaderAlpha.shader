// Translucent units; their depth is there already.
#pragma depth test
#include light.glsl
#include unit.glsl

own float _HighlightScale;

void main()
{
    color = lit(unit(_HighlightScale), worldPoint);
}
