// Rings and areas on the ground, below all that stands on it.
uniform vec4 _TintColor = vec4(1);

void main()
{
    color = texture(_MainTex, uv) * _TintColor * vertexColor;
}
