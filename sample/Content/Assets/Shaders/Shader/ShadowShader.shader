// The shade under a unit.
#pragma depth test
own vec4 _MainColor = vec4(0, 0, 0, 1);

void main()
{
    color = vec4(_MainColor.rgb, _MainColor.a * mainPicture(uv).a);
}
