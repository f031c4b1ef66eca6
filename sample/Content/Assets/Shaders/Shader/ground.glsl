// The surface of the ground with its weather. It keeps its place in the world, whatever piece shows it.
uniform sampler2D _SurfaceTex;
uniform sampler2D _DissolveTex;

// Snow in the high places of the noise, in the middle ones, everywhere.
uniform float SnowIntensityR;
uniform float SnowIntensityB;
uniform float SnowIntensityG;

uniform bool RAIN;
uniform sampler2D RainTex;
uniform float _Seconds;

// Lines to build along.
uniform bool MAPLINE;
uniform float MapLineScale;

vec4 ground(float alpha)
{
    vec3 surface = texture(_SurfaceTex, worldPoint.xz / 16.0).rgb;
    float noise = texture(_DissolveTex, worldPoint.xz / 8.0).r;
    float snow = SnowIntensityR * step(0.66, noise) + SnowIntensityB * step(0.33, noise) + SnowIntensityG;
    surface = mix(surface, vec3(0.93, 0.95, 1.0), clamp(snow, 0.0, 1.0));
    if (RAIN)
        surface += 0.06 * texture(RainTex, worldPoint.xz / 4.0 + vec2(0, _Seconds)).r;
    if (MAPLINE)
    {
        vec2 toLine = abs(fract(worldPoint.xz * MapLineScale) - 0.5);
        surface = mix(surface, vec3(1), 0.35 * step(0.48, max(toLine.x, toLine.y)));
    }
    return vec4(surface, alpha * vertexColor.a);
}
