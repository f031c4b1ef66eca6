// A picture of a window without its colour.
void main()
{
    vec4 shown = texture(_MainTex, uv) * vertexColor;
    color = vec4(vec3(dot(shown.rgb, vec3(0.3, 0.59, 0.11))), shown.a);
}
