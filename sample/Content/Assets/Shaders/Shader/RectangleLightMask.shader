// Darkens a locked square of the home in the light mask.
void main()
{
    float toMiddle = max(abs(objectPoint.x), abs(objectPoint.y));
    color = vec4(0, 0, 0, 0.6 * (1.0 - smoothstep(0.44, 0.5, toMiddle)));
}
