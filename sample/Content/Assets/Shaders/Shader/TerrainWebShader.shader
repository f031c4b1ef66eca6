// Webs over the ground, which have pictures of their own.
#include light.glsl

void main()
{
    color = lit(texture(_MainTex, uv), worldPoint);
}
