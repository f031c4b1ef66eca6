// The edge of the land, which falls off to the sea.
#include light.glsl

uniform bool FADE;

void main()
{
    vec4 picture = texture(_MainTex, uv);
    color = lit(vec4(picture.rgb, picture.a * (FADE ? uv.y : 1.0)), worldPoint);
}

#pragma vertex
// Which sides hang down: west and south -1, east and north 1; one with 0 is folded away.
uniform vec4 _FaceVector = vec4(-1, 1, -1, 1);

void main()
{
    float x = position.x < 0.0 ? -position.x * _FaceVector.x : position.x * _FaceVector.y;
    float z = position.z < 0.0 ? -position.z * _FaceVector.z : position.z * _FaceVector.w;
    place(vec3(x, position.y, z));
}
