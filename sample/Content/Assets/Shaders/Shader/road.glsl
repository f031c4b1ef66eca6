// A strip that is laid along a road, with its sides drawn. It is shown forwards and backwards in turn; the outermost pixels
// are left out, as there the one end shines through at the other.
vec4 road()
{
    return lit(shaded(texture(_MainTex, vec2(uv.x, mix(0.02, 0.98, uv.y)))), worldPoint);
}
