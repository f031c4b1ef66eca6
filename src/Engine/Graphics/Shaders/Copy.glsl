// Copies pixels unchanged.
#pragma blend none

void main()
{
    color = texture(_MainTex, uv);
}
