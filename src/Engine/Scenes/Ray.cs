using System.Numerics;

namespace Engine.Scenes;

/// <summary>A line that starts somewhere and never ends.</summary>
/// <param name="Direction">Of length 1, so that distances along it are world units.</param>
[ForScripts]
public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;
}
