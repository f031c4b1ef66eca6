// The bank on which land stands above the water. Where it faces the viewer, its soil is seen.
#include light.glsl
#include shore.glsl

// There is sea, into which the bank fades; else it ends with a line.
uniform bool _FALLOFF_FADE_ON;

// How far the bank hides what lies behind it, in world units.
const float height = 0.62;
const float steps = 14.0;
const vec3 ink = vec3(0.25, 0.19, 0.17);

void main()
{
    // Upwards on the screen is away from the viewer.
    vec2 away = normalize(dFdy(worldPoint.xz));
    float hidden = 0.0;
    float below = 1.0;
    for (float i = 1.0; i <= steps; i++)
    {
        float land = texture(_LandTex, onMap(worldPoint.xz + away * height * i / steps)).r;
        if (hidden <= 0.5 && land > 0.5)
            below = i / steps;
        hidden = max(hidden, land);
    }
    if (hidden < 0.3)
        discard;
    vec3 soil = texture(_MainTex, vec2((worldPoint.x + worldPoint.z) / 6.0, 1.0 - below)).rgb;
    float foot = smoothstep(0.74, 0.86, below);
    float shown = smoothstep(0.3, 0.7, hidden);
    color = lit(vec4(mix(soil, ink, foot), _FALLOFF_FADE_ON ? shown * (1.0 - 0.2 * foot) : shown), worldPoint);
}

#pragma vertex
// Which sides hang down: west and south -1, east and north 1; one with 0 is folded away.
uniform vec4 _FaceVector = vec4(-1, 1, -1, 1);

// Half a tile, and how far the pieces lie below the ground, in the piece's own units.
const float inner = 2.0 / 26.75;
const float lift = 0.2 / 26.75;

void main()
{
    float side = abs(position.x);
    float west = mix(inner, side, -_FaceVector.x);
    float east = mix(inner, side, _FaceVector.y);
    float south = mix(inner, side, -_FaceVector.z);
    float north = mix(inner, side, _FaceVector.w);
    place(vec3(position.x < 0.0 ? -west : east, position.y + lift, position.z < 0.0 ? -south : north));
}
