// Copies a picture.
#pragma blend none
void main()
{
    color = texture(_MainTex, uv);
}
