// How the place and the time of day colour what stands there.

// Without it everything is fully lit.
uniform bool _LIGHTMAP_ON;
uniform sampler2D LightMaskGlobal;
uniform vec4 CenterPos;
uniform float LightMaskSize = 1.0;
uniform vec4 MainColorGlobal = vec4(1);

// Other colours for all colours: 32 squares of 32 x 32, one for each depth of blue.
uniform bool COLORCUBE;
uniform sampler2D LutFinalTextureGlobal;

vec3 colorFrom(sampler2D cube, vec3 old)
{
    old = clamp(old, 0.0, 1.0) * 31.0;
    float square = floor(old.b);
    vec2 point = vec2((old.r + 0.5) / 1024.0, (old.g + 0.5) / 32.0);
    vec3 below = texture(cube, point + vec2(square / 32.0, 0)).rgb;
    vec3 above = texture(cube, point + vec2(min(square + 1.0, 31.0) / 32.0, 0)).rgb;
    return mix(below, above, old.b - square);
}

vec4 lit(vec4 plain, vec3 point)
{
    if (_LIGHTMAP_ON)
        plain.rgb *= texture(LightMaskGlobal, (point.xz - CenterPos.xz) / LightMaskSize + 0.5).rgb * MainColorGlobal.rgb;

    // Until the first colours have loaded there is only a white pixel.
    if (COLORCUBE && textureSize(LutFinalTextureGlobal, 0).x == 1024)
        plain.rgb = colorFrom(LutFinalTextureGlobal, plain.rgb);
    return plain;
}

// The shadows of all that stands, in one picture as large as the screen, so that they never add up. 1 is no shadow.
uniform sampler2D ShadowGlobal;

vec4 shaded(vec4 ground)
{
    // Until there is one, a white pixel stands in for it.
    ground.rgb *= texture(ShadowGlobal, gl_FragCoord.xy / vec2(textureSize(ShadowGlobal, 0))).rgb;
    return ground;
}
