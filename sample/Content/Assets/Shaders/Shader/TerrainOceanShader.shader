// The sea: it sways, grows deep away from the land, and breaks into foam along it.
#include light.glsl
#include shore.glsl

uniform sampler2D _SurfaceTex;
uniform vec4 _Color = vec4(1);
uniform bool _OCEANBLEND_ON = true;

const vec3 deep = vec3(0.31, 0.50, 0.53);
const vec3 shallow = vec3(0.73, 0.81, 0.68);
const vec3 foam = vec3(0.95, 0.94, 0.86);

// A line that is brightest where the shore is so near.
float line(float at, float width, float near)
{
    return smoothstep(width, width * 0.4, abs(near - at));
}

void main()
{
    vec2 place = worldPoint.xz;
    float near = texture(_ShoreTex, onMap(place)).r;
    float coast = texture(_DepthTex, onMap(place)).r;
    vec3 water = texture(_SurfaceTex, vec2(place.x + 0.5 * sin(place.y * 0.6 + _Seconds * 0.5), place.y) / 12.0).rgb;
    water = mix(water, deep, 0.72 * smoothstep(0.42, 0.04, coast));
    water = mix(water, shallow, 0.42 * smoothstep(0.02, 0.4, near));

    // Two lines of foam breathe in and out; the outer one is broken.
    float wave = near + 0.035 * sin(place.x * 1.3 + place.y * 0.7 + _Seconds) + 0.025 * sin(place.x * 2.9 - place.y * 2.1 - _Seconds * 0.7);
    float broken = smoothstep(-0.2, 0.5, sin(place.x * 1.1) + sin(place.y * 1.7 + 2.0));
    water = mix(water, foam, 0.95 * line(0.25, 0.045, wave) + 0.6 * broken * line(0.12, 0.03, wave));

    if (_RAIN_ON)
        water += 0.22 * rings(place * 1.3);

    float shape = texture(_MainTex, uv).a;
    float alpha = _OCEANBLEND_ON ? smoothstep(0.2, 0.8, shape) : step(0.5, shape);
    color = lit(vec4(water * _Color.rgb, alpha), worldPoint);
}
