// Shows images of the UI without their colours.
void main()
{
    vec4 pixel = texture(_MainTex, uv) * vertexColor;
    color = vec4(vec3(dot(pixel.rgb, vec3(0.3, 0.59, 0.11))), pixel.a);
}
