// Particles that cover.
#pragma depth test
uniform vec4 _TintColor = vec4(1);

void main()
{
    color = texture(_MainTex, uv) * _TintColor * vertexColor;
}
