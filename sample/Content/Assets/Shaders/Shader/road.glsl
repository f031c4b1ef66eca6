// A strip that is laid along a road tells how its sides are drawn. It is shown forwards and backwards in turn; the outermost
// pixels are left out, as there the one end shines through at the other. The paving keeps its place in the world, so that no
// bend squeezes it.
// So many pixels of the strip cover a unit of the world.
const float pixelsPerUnit = 80.0;

// How many triangles the road has: one for each tip, and two for each row between two points of its curve.
uniform float _Triangles;

// So many rows lie between two points of the road; each of these is shown once from one end of the strip to the other.
const float rowsPerPoint = 16.0;

// What goes first where the road is worn: the darkest.
uniform sampler2D _WearTex;

// So far from its ends, in points, a road begins to be worn.
const float wornPart = 1.4;

// It doesn't end, it gets lost: grass grows between its stones, then one after the other is missing.
float wear()
{
    float point = floor(floor((float(gl_PrimitiveID) - 1.0) / 2.0) / rowsPerPoint);
    float way = point + (mod(point, 2.0) < 0.5 ? uv.y : 1.0 - uv.y);
    float toEnd = min(way, (_Triangles - 2.0) / 2.0 / rowsPerPoint - way);
    return 1.0 - toEnd / wornPart;
}

vec4 road()
{
    // In bends the strip is squeezed, which would count as far away; how much ground a pixel covers tells it better.
    float across = length(dFdx(worldPoint.xz));
    float along = length(dFdy(worldPoint.xz));
    float smaller = log2(sqrt(across * along) * pixelsPerUnit);
    vec4 strip = textureLod(_MainTex, vec2(uv.x, mix(0.02, 0.98, uv.y)), smaller);
    float lasts = texture(_WearTex, worldPoint.xz / _SurfaceSize).r - wear();
    strip.a *= smoothstep(0.0, 0.06, lasts);
    return lit(shaded(ground(strip)), worldPoint);
}
