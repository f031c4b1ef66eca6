// How the place and the time of day colour what stands there.

// Without it everything is fully lit.
uniform bool _LIGHTMAP_ON;
uniform sampler2D LightMaskGlobal;
uniform vec4 CenterPos;
uniform float LightMaskSize = 1.0;
uniform vec4 MainColorGlobal = vec4(1);

// How much the ground around lights glows: not by day.
uniform float LampGlobal;

// How the sky differs from its middle towards the sun, at the upper left of the screen, and on the other side.
uniform vec4 SunSideGlobal;
uniform vec4 FarSideGlobal;
uniform vec4 ScreenSizeGlobal = vec4(1, 1, 0, 0);

// Other colours for all colours: 32 squares of 32 x 32, one for each depth of blue.
uniform bool _COLORCUBE_ON = true;
uniform sampler2D LutFinalTextureGlobal;

// The shadows of all that stands, in one picture as large as the screen, so that they never add up: white is none.
uniform sampler2D ShadowGlobal;
uniform vec4 ShadeGlobal = vec4(0.23, 0.18, 0.29, 0.3);

vec3 colorFrom(sampler2D cube, vec3 old)
{
    old = clamp(old, 0.0, 1.0) * 31.0;
    float square = floor(old.b);
    vec2 point = vec2((old.r + 0.5) / 1024.0, (old.g + 0.5) / 32.0);
    vec3 below = texture(cube, point + vec2(square / 32.0, 0)).rgb;
    vec3 above = texture(cube, point + vec2(min(square + 1.0, 31.0) / 32.0, 0)).rgb;
    return mix(below, above, old.b - square);
}

// A few broad, faint rays of the low sun, which fade towards the middle.
float beams()
{
    vec2 point = vec2(gl_FragCoord.x, ScreenSizeGlobal.y - gl_FragCoord.y) * 720.0 / ScreenSizeGlobal.y;
    float across = point.x - 1.38 * point.y;
    float rays = smoothstep(70.0, 10.0, abs(across + 190.0)) + smoothstep(95.0, 20.0, abs(across - 40.0))
        + smoothstep(60.0, 10.0, abs(across - 290.0));
    return rays * clamp(1.0 - (point.x + 1.3 * point.y) / 1100.0, 0.0, 1.0);
}

vec3 sky()
{
    vec2 size = ScreenSizeGlobal.xy;
    float way = dot(vec2(gl_FragCoord.x, size.y - gl_FragCoord.y), size) / dot(size, size);
    if (way > 0.5)
        return FarSideGlobal.rgb * (way * 2.0 - 1.0);
    return SunSideGlobal.rgb * (1.0 - way * 2.0);
}

vec4 lightAt(vec3 point)
{
    return texture(LightMaskGlobal, (point.xz - CenterPos.xz) / LightMaskSize + 0.5);
}

vec4 lit(vec4 plain, vec3 point)
{
    if (_LIGHTMAP_ON)
    {
        // Where lights meet the sun nothing gets brighter than by day, but for the sun's own rays.
        plain.rgb *= min(lightAt(point).rgb * MainColorGlobal.rgb + sky(), vec3(1));
        plain.rgb *= 1.0 + beams() * SunSideGlobal.r * vec3(1.1, 0.75, 0.1);
    }

    // Until the first colours have loaded there is only a white pixel.
    if (_COLORCUBE_ON && textureSize(LutFinalTextureGlobal, 0).x == 1024)
        plain.rgb = colorFrom(LutFinalTextureGlobal, plain.rgb);
    return plain;
}

// The ground, under the shadows and with the glow of fires; its light comes after them.
vec4 shaded(vec4 ground)
{
    float shade = 1.0 - texture(ShadowGlobal, gl_FragCoord.xy / ScreenSizeGlobal.xy).r;
    ground.rgb = mix(ground.rgb, ShadeGlobal.rgb, shade * ShadeGlobal.a);
    if (_LIGHTMAP_ON)
    {
        // First it takes on the colour of the fire, then it shines.
        float glow = LampGlobal * sqrt(lightAt(worldPoint).a);
        ground.rgb = mix(ground.rgb, sqrt(ground.rgb) * vec3(1.0, 0.86, 0.62), 0.5 * glow);
        ground.rgb = 1.0 - (1.0 - ground.rgb) * (1.0 - glow * glow * vec3(0.38, 0.23, 0.06));
    }
    return ground;
}
