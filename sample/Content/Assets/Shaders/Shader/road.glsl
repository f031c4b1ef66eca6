// A strip that is laid along a road, with its sides drawn. It is shown forwards and backwards in turn; the outermost pixels
// are left out, as there the one end shines through at the other.

// So many pixels of the strip cover a unit of the world.
const float pixelsPerUnit = 80.0;

vec4 road()
{
    // In bends the strip is squeezed, which would count as far away; how much ground a pixel covers tells it better.
    float across = length(dFdx(worldPoint.xz));
    float along = length(dFdy(worldPoint.xz));
    float smaller = log2(sqrt(across * along) * pixelsPerUnit);
    vec4 strip = textureLod(_MainTex, vec2(uv.x, mix(0.02, 0.98, uv.y)), smaller);
    return lit(shaded(strip), worldPoint);
}
