using System.Numerics;

namespace Engine.Scenes;

/// <param name="Direction">A unit vector, so that distances along the ray are in world units.</param>
[ForScripts]
public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;
}
