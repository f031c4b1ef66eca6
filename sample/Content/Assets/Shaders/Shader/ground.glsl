// The surface of the ground with its weather. It keeps its place in the world, whatever piece shows it.
uniform sampler2D _SurfaceTex;
uniform vec4 _Color = vec4(1);

// Snow in some places, in most, everywhere.
uniform float SnowIntensityR;
uniform float SnowIntensityG;
uniform float SnowIntensityB;

// Ground that grew so is shown in two ways in turn, or one would see its picture repeat.
uniform bool _Varied;

// Lines to build along, so many on half a tile.
uniform bool _MAPLINE_ON;
uniform float MapLineScale;

// A tile has so many world units, and a surface's picture covers so many.
const float tileSize = 4.0;
uniform float _SurfaceSize = 12.0;

// A picture of the ground's pieces has them in so many columns and rows; each has a twelfth more around it.
const vec2 pieces = vec2(8, 6);
const float pieceShare = 12.0 / 14.0;

float hills(vec2 place)
{
    vec2 from = floor(place);
    vec2 way = smoothstep(0.0, 1.0, place - from);
    float near = mix(chance(from), chance(from + vec2(1, 0)), way.x);
    float far = mix(chance(from + vec2(0, 1)), chance(from + vec2(1)), way.x);
    return mix(near, far, way.y);
}

// It gathers in patches first.
float snow(vec2 place)
{
    float height = 0.6 * hills(place / 2.6) + 0.4 * hills(place / 0.9);
    float patches = SnowIntensityR * smoothstep(0.54, 0.6, height) + SnowIntensityG * smoothstep(0.33, 0.4, height);
    return min(patches + SnowIntensityB, 1.0);
}

// Snow in soft waves, under which one still guesses at the ground.
vec3 drifts(vec3 below)
{
    vec2 place = worldPoint.xz;
    float height = hills(vec2(place.x + 0.5 * place.y, 2.0 * place.y - place.x) / 5.0 + hills(place / 2.3));
    vec3 white = mix(vec3(0.83, 0.87, 0.94), vec3(0.95, 0.96, 0.97), smoothstep(0.2, 0.75, height));
    return white * (0.9 + 0.17 * dot(below, vec3(0.3, 0.59, 0.11)));
}

vec3 surfaceHere()
{
    vec2 place = worldPoint.xz / _SurfaceSize;
    vec3 surface = texture(_SurfaceTex, place).rgb;
    if (!_Varied)
        return surface;
    vec3 turned = texture(_SurfaceTex, mat2(0.6, 0.8, -0.8, 0.6) * place + 0.37).rgb;
    return mix(surface, turned, smoothstep(0.45, 0.55, hills(place * 1.4)));
}

// The pen with which borders are drawn is warm.
const vec3 ink = vec3(0.30, 0.23, 0.25);

// The shape says how much of the ground is there, and how much of it no ink covers.
vec4 ground(vec4 shape)
{
    vec3 surface = surfaceHere() * _Color.rgb;
    if (SnowIntensityR > 0.0)
    {
        // Its border throws a little shade.
        float lies = snow(worldPoint.xz);
        surface = mix(surface, drifts(surface), 0.94 * lies) * (1.0 - 0.7 * lies * (1.0 - lies));
    }
    if (_MAPLINE_ON)
    {
        vec2 toLine = abs(fract(worldPoint.xz * MapLineScale / 2.0) - 0.5);
        surface = mix(surface, vec3(1), 0.35 * step(0.49, max(toLine.x, toLine.y)));
    }
    return vec4(surface * mix(ink, vec3(1), shape.r), shape.a * vertexColor.a);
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
