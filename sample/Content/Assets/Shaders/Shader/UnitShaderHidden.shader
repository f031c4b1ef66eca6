// A unit behind other things, as pale pen strokes.
void main()
{
    if (mainPicture(uv).a < 0.5 || mod(gl_FragCoord.x + gl_FragCoord.y, 5.0) > 2.0)
        discard;
    color = vec4(0.85, 0.92, 0.95, 0.6);
}
