// The picture of a unit in its colours.
own vec4 _Color = vec4(1);
own vec4 _AddColor;

// Parts with less noise than this are gone.
own float _DissolveFactor;
uniform sampler2D _DissolveTex;

vec4 unit(float highlight)
{
    vec4 picture = mainPicture(uv);
    if (picture.a < 0.1)
        discard;
    if (_DissolveFactor > 0.0 && texture(_DissolveTex, objectPoint.xy * 0.5).r <= _DissolveFactor)
        discard;

    // Outlines stay as they are drawn, whatever colour the game gives to hair or fur.
    float light = smoothstep(0.23, 0.38, max(picture.r, max(picture.g, picture.b)));
    vec3 tint = mix(vec3(1), _Color.rgb, light);
    return vec4((picture.rgb * tint + _AddColor.rgb) * (1.0 + highlight), picture.a * _Color.a);
}
