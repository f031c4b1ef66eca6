// Comes in from the edges of the screen, ragged as frost and smoke are.
uniform vec4 _TintColor = vec4(1);

// From -1, only the edges, to 1, everything.
uniform float _Dis = -1.0;

void main()
{
    vec2 outwards = abs(uv - 0.5) * 2.0;
    float ragged = sin(uv.x * 31.0 + 3.0 * sin(uv.y * 17.0)) * sin(uv.y * 23.0 + 2.0 * sin(uv.x * 29.0));
    float edge = length(outwards * outwards) + 0.07 * ragged + 0.7 * (_Dis + 1.0);
    color = vertexColor * _TintColor;
    color.a *= smoothstep(0.72, 1.4, edge);
}
