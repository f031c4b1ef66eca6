// For sprites, particles and the UI. Without a texture, it shows a plain colour.
uniform vec4 _Color = vec4(1);

void main()
{
    color = texture(_MainTex, uv) * vertexColor * _Color;
}
