// Solid models and walls.
#pragma blend none
#pragma depth test write
#pragma cull back
uniform vec4 _Color = vec4(1);

void main()
{
    color = vec4(texture(_MainTex, uv).rgb * _Color.rgb, 1);
}
