// Particles that are eaten up from their thin parts on as they fade.
#pragma depth test
uniform vec4 _TintColor = vec4(1);

void main()
{
    vec4 picture = texture(_MainTex, uv);
    if (picture.a <= 1.0 - vertexColor.a)
        discard;
    color = vec4(picture.rgb * _TintColor.rgb * vertexColor.rgb, picture.a * _TintColor.a);
}
