// Land seen from above, to know where the shore is.
void main()
{
    float land = smoothstep(0.4, 0.6, texture(_MainTex, uv).a);
    color = vec4(1, 1, 1, land);
}
