// The surface of the ground with its weather. It keeps its place in the world, whatever piece shows it.
uniform sampler2D _SurfaceTex;
uniform vec4 _Color = vec4(1);
uniform sampler2D _DissolveTex;

// Snow in the high places of the noise, in the middle ones, everywhere.
uniform float SnowIntensityR;
uniform float SnowIntensityB;
uniform float SnowIntensityG;

uniform bool _RAIN_ON;
uniform sampler2D RainTex;
uniform float _Seconds;

// Lines to build along.
uniform bool MAPLINE;
uniform float MapLineScale;

// A tile has so many world units, and a surface's picture covers so many.
const float tileSize = 4.0;
const float surfaceSize = 12.0;

// A picture of the ground's pieces has them in so many columns and rows; each has a twelfth more around it.
const vec2 pieces = vec2(8, 6);
const float pieceShare = 12.0 / 14.0;

vec4 ground(vec4 shape)
{
    vec3 surface = texture(_SurfaceTex, worldPoint.xz / surfaceSize).rgb * _Color.rgb;
    float noise = texture(_DissolveTex, worldPoint.xz / 8.0).r;
    float snow = SnowIntensityR * step(0.66, noise) + SnowIntensityB * step(0.33, noise) + SnowIntensityG;
    surface = mix(surface, vec3(0.93, 0.95, 1.0), clamp(snow, 0.0, 1.0));
    if (_RAIN_ON)
        surface += 0.06 * texture(RainTex, worldPoint.xz / 4.0 + vec2(0, _Seconds)).r;
    if (MAPLINE)
    {
        vec2 toLine = abs(fract(worldPoint.xz * MapLineScale) - 0.5);
        surface = mix(surface, vec3(1), 0.35 * step(0.48, max(toLine.x, toLine.y)));
    }
    return vec4(surface * shape.rgb, shape.a * vertexColor.a);
}

// Where to look in the picture of pieces. Every tile bends its piece a little, so that no two borders are alike; nothing
// moves on the tile's rim, where pieces meet.
vec2 bentPiece()
{
    vec2 tile = floor(worldPoint.xz / tileSize);
    vec2 inner = fract(worldPoint.xz / tileSize);
    inner *= 1.0 - inner;
    vec2 bend = vec2(sin(5.1 * tile.x + 8.7 * tile.y), cos(7.3 * tile.x - 3.9 * tile.y));
    return uv + 0.72 * inner.x * inner.y * bend * pieceShare / pieces;
}
