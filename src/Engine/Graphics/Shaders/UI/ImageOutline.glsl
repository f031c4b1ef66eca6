// A picture with a rim around what isn't clear.
uniform vec4 _OutlineColor = vec4(1);
uniform float _OutlineWidth = 1;

void main()
{
    vec4 shown = texture(_MainTex, uv) * vertexColor;
    vec2 step = _OutlineWidth / vec2(textureSize(_MainTex, 0));
    float rim = 0;
    for (int i = 0; i < 12; i++)
    {
        float turn = 6.2832 * float(i) / 12.0;
        rim = max(rim, texture(_MainTex, uv + vec2(cos(turn), sin(turn)) * step).a);
    }
    float alpha = shown.a + rim * vertexColor.a * (1 - shown.a);
    color = vec4(mix(_OutlineColor.rgb, shown.rgb, shown.a), alpha * _OutlineColor.a);
}
