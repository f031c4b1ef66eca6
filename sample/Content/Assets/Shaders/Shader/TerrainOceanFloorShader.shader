// What lies under the sea, or far outside of it.
#include light.glsl

uniform sampler2D _SurfaceTex;

const vec3 deep = vec3(0.31, 0.50, 0.53);

void main()
{
    vec3 surface = texture(_SurfaceTex, worldPoint.xz / 12.0).rgb;
    color = lit(vec4(mix(surface, deep, 0.72), 1), worldPoint);
}
