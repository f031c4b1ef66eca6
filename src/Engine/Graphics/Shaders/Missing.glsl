// A conspicuous replacement for shaders that are missing or don't compile.
void main()
{
    color = vec4(1, 0, 1, 1);
}
