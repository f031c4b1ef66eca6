// Pointers that are seen through everything.
uniform vec4 _TintColor = vec4(1);

void main()
{
    color = texture(_MainTex, uv) * _TintColor * vertexColor;
}
