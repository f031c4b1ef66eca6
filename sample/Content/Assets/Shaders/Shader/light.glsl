// How the place and the time of day colour what stands there.

// Without it everything is fully lit.
uniform bool LIGHTMAP;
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
    if (LIGHTMAP)
        plain.rgb *= texture(LightMaskGlobal, (point.xz - CenterPos.xz) / LightMaskSize + 0.5).rgb * MainColorGlobal.rgb;

    // Until the first colours have loaded there is only a white pixel.
    if (COLORCUBE && textureSize(LutFinalTextureGlobal, 0).x == 1024)
        plain.rgb = colorFrom(LutFinalTextureGlobal, plain.rgb);
    return plain;
}
