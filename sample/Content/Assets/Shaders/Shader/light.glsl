// How the place and the time of day colour what stands there.

// Without it everything is fully lit.
uniform bool _LIGHTMAP_ON;
uniform sampler2D LightMaskGlobal;
uniform vec4 CenterPos;
uniform float LightMaskSize = 1.0;
uniform vec4 MainColorGlobal = vec4(1);

// How much the ground around lights glows: not by day, and most in the dark.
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

// A colour under a light of another colour, as if painted over with thin paint: 0.5 leaves it as it is.
vec3 softLight(vec3 plain, vec3 light)
{
    vec3 bright = mix(((16.0 * plain - 12.0) * plain + 4.0) * plain, sqrt(plain), step(0.25, plain));
    vec3 lighter = plain + (2.0 * light - 1.0) * (bright - plain);
    return mix(plain - (1.0 - 2.0 * light) * plain * (1.0 - plain), lighter, step(0.5, light));
}

// With soft borders, from 0 on.
float ray(float across, float width)
{
    return smoothstep(-35.0, 35.0, across) * smoothstep(width + 35.0, width - 35.0, across);
}

// A few broad, faint rays of the low sun, which fade on their way to the lower right.
float beams()
{
    vec2 point = vec2(gl_FragCoord.x, ScreenSizeGlobal.y - gl_FragCoord.y) * 720.0 / ScreenSizeGlobal.y;
    float across = point.x - 1.375 * point.y;
    float wider = 1.0 + point.y / 570.0;
    float rays = ray(across + 205.0, 70.0 * wider) + ray(across - 5.0, 110.0 * wider) + ray(across - 275.0, 60.0 * wider);
    return rays * clamp(1.0 - dot(point, vec2(900, 640)) / 1220000.0, 0.0, 1.0);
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
        // In the evening and at night the brightest is as warm as fire.
        vec3 brightest = 1.0 - vec3(0.0, 0.04, 0.2) * min(LampGlobal, 1.0);
        plain.rgb *= min(lightAt(point).rgb * MainColorGlobal.rgb + sky(), brightest);

        // Ink stays dark in its rays.
        if (SunSideGlobal.r > 0.0)
            plain.rgb *= 1.0 + beams() * min(SunSideGlobal.r * 5.5, 0.9) * vec3(1.0, 0.8, 0.3) * (1.0 - plain.rgb);
    }

    // Until the first colours have loaded there is only a white pixel.
    if (_COLORCUBE_ON && textureSize(LutFinalTextureGlobal, 0).x == 1024)
        plain.rgb = colorFrom(LutFinalTextureGlobal, plain.rgb);
    return plain;
}

// Under clouds shadows have no borders: from 0 to 1.
uniform float CloudsGlobal;

// How much light falls so many pixels around this one, on a screen 720 high.
float lightAround(float pixels)
{
    vec2 middle = gl_FragCoord.xy / ScreenSizeGlobal.xy;
    vec2 aside = pixels * ScreenSizeGlobal.y / 720.0 / ScreenSizeGlobal.xy;
    return (texture(ShadowGlobal, middle + aside * vec2(1, 0.4)).r + texture(ShadowGlobal, middle + aside * vec2(-0.4, 1)).r
        + texture(ShadowGlobal, middle - aside * vec2(1, 0.4)).r + texture(ShadowGlobal, middle - aside * vec2(-0.4, 1)).r) / 4.0;
}

float shadeHere()
{
    float light = lightAround(1.8);
    if (CloudsGlobal > 0.0)
    {
        float soft = (lightAround(3.0) + lightAround(6.5) + lightAround(10.0) + lightAround(14.0)) / 4.0;
        light = mix(light, soft, CloudsGlobal);
    }
    return 1.0 - light;
}

uniform bool _RAIN_ON;
uniform float _Seconds;

// The ring that a drop leaves.
uniform sampler2D RainTex;

// Always the same number for a place, from 0 to 1.
float chance(vec2 place)
{
    return fract(sin(dot(place, vec2(127.1, 311.7))) * 43758.5453);
}

// How bright the rings of the rain are: each square has a new drop every second or so, somewhere.
float rings(vec2 place)
{
    vec2 square = floor(place);
    float time = _Seconds * 1.4 + chance(square);
    float age = fract(time);
    vec2 middle = vec2(chance(square + floor(time)), chance(square - floor(time))) * 0.5 + 0.25;
    vec2 point = (place - square - middle) / (0.08 + 0.42 * age) + 0.5;
    return (1.0 - age) * texture(RainTex, clamp(point, 0.0, 1.0)).a;
}

// The ground, under the shadows and with the glow of fires; its light comes after them.
vec4 shaded(vec4 ground)
{
    if (_RAIN_ON)
        ground.rgb = ground.rgb * 0.9 + 0.22 * rings(worldPoint.xz * 1.3);
    float shade = shadeHere();
    ground.rgb = mix(ground.rgb, ShadeGlobal.rgb, shade * ShadeGlobal.a);
    if (_LIGHTMAP_ON)
    {
        // First it takes on the colour of the fire, then it shines.
        float glow = min(LampGlobal, 1.0) * sqrt(lightAt(worldPoint).a);
        ground.rgb = mix(ground.rgb, softLight(ground.rgb, vec3(1.0, 0.71, 0.36)), 0.55 * glow);
        ground.rgb = 1.0 - (1.0 - ground.rgb) * (1.0 - pow(glow, 1.4) * vec3(0.4, 0.24, 0.1));
    }
    return ground;
}
