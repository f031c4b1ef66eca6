// A picture in colour: sprites, particles, windows. Without a picture it is plain colour.
uniform vec4 _Color = vec4(1);

void main()
{
    color = texture(_MainTex, uv) * vertexColor * _Color;
}
