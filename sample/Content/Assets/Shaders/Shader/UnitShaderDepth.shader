// Goes before translucent units and leaves only their depth, so that just their front is drawn.
#pragma depth test write
#pragma color none

void main()
{
    if (mainPicture(uv).a < 0.5)
        discard;
    color = vec4(0);
}
