// Stands in for a shader that is missing or doesn't compile, so that nobody overlooks it.
void main()
{
    color = vec4(1, 0, 1, 1);
}
