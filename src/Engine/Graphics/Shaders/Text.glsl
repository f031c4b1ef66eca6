// Letters from a mask, in the colour of their vertices.
uniform vec4 _Color = vec4(1);

void main()
{
    color = vertexColor * _Color;
    color.a *= texture(_MainTex, uv).r;
}
