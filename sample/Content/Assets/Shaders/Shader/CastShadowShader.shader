// The shadow that a standing picture throws on the ground: the picture itself, laid down.
void main()
{
    color = vec4(0, 0, 0, mainPicture(uv).a);
}

#pragma vertex
uniform int _WorldToScreen;

// Where the end of a shadow lies for each unit of height.
uniform vec3 _Fall;

// The object's width stays; its height runs along the ground.
void main()
{
    place(position);
    mat4 standing = matrixAt(object + 4);
    vec3 across = vec3(standing[0].x, 0, standing[0].z);
    vec3 lying = standing[3].xyz + across * position.x + length(standing[1].xyz) * _Fall * position.y;
    gl_Position = matrixAt(_WorldToScreen) * vec4(lying, 1);
}
