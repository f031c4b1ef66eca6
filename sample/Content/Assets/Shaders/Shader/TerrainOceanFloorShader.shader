// What lies under the sea.
#include light.glsl

uniform sampler2D _SurfaceTex;

void main()
{
    color = lit(vec4(texture(_SurfaceTex, worldPoint.xz / 16.0).rgb, 1), worldPoint);
}
