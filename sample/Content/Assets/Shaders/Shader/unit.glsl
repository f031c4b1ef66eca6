// The picture of a unit in its colours.
own vec4 _Color = vec4(1);
own vec4 _AddColor;

// Parts with less noise than this are gone.
own float _DissolveFactor;
uniform sampler2D _DissolveTex;

// What never moves gathers snow.
own float _Still;
uniform float SnowIntensityR;

// It lies on all upper edges, below their ink, and dulls what it doesn't cover.
vec3 snowed(vec3 plain, float up)
{
    float thick = 0.045 + 0.015 * sin(5.0 * objectPoint.x + 5.0 * worldOrigin.x);
    float above = 1.0;
    for (int i = 1; i <= 8; i++)
        above = min(above, mainPicture(uv + vec2(0, up * thick * float(i))).a);
    float grey = dot(plain, vec3(0.3, 0.59, 0.11));
    vec3 dull = mix(plain, vec3(grey) * vec3(0.98, 1.0, 1.05) + 0.05, 0.4);
    return mix(dull, vec3(0.93, 0.95, 0.98), (1.0 - above) * smoothstep(0.25, 0.4, grey));
}

vec4 unit(float highlight)
{
    vec4 picture = mainPicture(uv);

    // How far to go in the picture for a unit of height.
    float up = dFdy(uv.y) / dFdy(objectPoint.y);
    if (_Still * SnowIntensityR > 0.0)
        picture.rgb = mix(picture.rgb, snowed(picture.rgb, up), SnowIntensityR);
    if (picture.a < 0.1)
        discard;
    if (_DissolveFactor > 0.0 && texture(_DissolveTex, objectPoint.xy * 0.5).r <= _DissolveFactor)
        discard;

    // Outlines stay as they are drawn, whatever colour the game gives to hair or fur.
    float light = smoothstep(0.23, 0.38, max(picture.r, max(picture.g, picture.b)));
    vec3 shown = picture.rgb * mix(vec3(1), _Color.rgb, light) + _AddColor.rgb;

    // What is light already has less to gain, or it would lose its colour.
    float brightest = min(1.0, max(shown.r, max(shown.g, shown.b)));
    return vec4(shown * (1.0 + highlight * (1.0 - 0.85 * brightest)), picture.a * _Color.a);
}
