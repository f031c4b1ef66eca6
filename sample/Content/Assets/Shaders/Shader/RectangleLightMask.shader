// Darkens a locked square of the home in the light mask.
#pragma blend multiply

// What is left of the light.
const float rest = 0.45;

void main()
{
    // The square ends at 0.4. Around its border neighbours share the shade, so that nobody sees where one begins.
    vec2 share = clamp((0.5 - abs(objectPoint.xy)) / 0.2, 0.0, 1.0);
    color = vec4(vec3(pow(rest, share.x * share.y)), 1);
}
