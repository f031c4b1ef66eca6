// Draws an outline around the visible parts of an image.
uniform vec4 _OutlineColor = vec4(1);
uniform float _OutlineWidth = 1;

void main()
{
    vec4 pixel = texture(_MainTex, uv) * vertexColor;
    vec2 step = _OutlineWidth / vec2(textureSize(_MainTex, 0));
    float outline = 0;
    for (int i = 0; i < 12; i++)
    {
        float angle = 6.2832 * float(i) / 12.0;
        outline = max(outline, texture(_MainTex, uv + vec2(cos(angle), sin(angle)) * step).a);
    }
    float alpha = pixel.a + outline * vertexColor.a * (1 - pixel.a);
    color = vec4(mix(_OutlineColor.rgb, pixel.rgb, pixel.a), alpha * _OutlineColor.a);
}
