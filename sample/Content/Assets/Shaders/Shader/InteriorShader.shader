// Floors and walls of rooms: all that stands there is drawn over them.
#pragma blend none
#pragma cull back

void main()
{
    color = vec4(texture(_MainTex, uv).rgb, 1);
}
