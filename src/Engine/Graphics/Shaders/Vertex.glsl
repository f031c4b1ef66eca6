// Places the vertices of every shader that has no vertex stage of its own.
void main()
{
    place(position);
}
