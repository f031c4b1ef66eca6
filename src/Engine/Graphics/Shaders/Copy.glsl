// Puts pixels elsewhere as they are.
#pragma blend none

void main()
{
    color = texture(_MainTex, uv);
}
