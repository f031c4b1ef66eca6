// The default vertex shader.
void main()
{
    place(position);
}
