// For opaque surfaces.
#pragma blend none
#pragma depth test write
#pragma cull back
uniform vec4 _Color = vec4(1);

void main()
{
    color = vec4(texture(_MainTex, uv).rgb * vertexColor.rgb * _Color.rgb, 1);
}
