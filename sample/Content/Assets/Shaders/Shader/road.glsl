// A strip that is laid along a road, with its sides drawn. It is shown forwards and backwards in turn; the outermost pixels
// are left out, as there the one end shines through at the other.

// So many pixels of the strip cover a unit of the world.
const float pixelsPerUnit = 80.0;

// How many triangles the road has; the first and the last are its tips.
uniform float _Triangles;

// The strip has sides but no ends: they are drawn here, a little uneven, with the same line.
vec4 withEnd(vec4 strip)
{
    if (gl_PrimitiveID != 0 && gl_PrimitiveID != int(_Triangles) - 1)
        return strip;
    float toTip = 4.0 * min(uv.y, 1.0 - uv.y);
    float inside = 1.0 - toTip - abs(2.0 * uv.x - 1.0);
    inside -= 0.12 + 0.05 * sin(9.0 * worldPoint.x) + 0.05 * sin(7.0 * worldPoint.z);
    float pixel = fwidth(inside);
    strip.rgb = mix(vec3(0.24, 0.16, 0.13), strip.rgb, mix(0.5, 1.0, smoothstep(0.06, 0.06 + pixel, inside)));
    strip.a *= smoothstep(0.0, pixel, inside);
    return strip;
}

vec4 road()
{
    // In bends the strip is squeezed, which would count as far away; how much ground a pixel covers tells it better.
    float across = length(dFdx(worldPoint.xz));
    float along = length(dFdy(worldPoint.xz));
    float smaller = log2(sqrt(across * along) * pixelsPerUnit);
    vec4 strip = textureLod(_MainTex, vec2(uv.x, mix(0.02, 0.98, uv.y)), smaller);
    return lit(shaded(withEnd(strip)), worldPoint);
}
