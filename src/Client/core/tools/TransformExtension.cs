using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>Shorthands for the places of scene objects.</summary>
[ForScripts]
public static class TransformExtension
{
    public static void Reset(this Transform transform)
    {
        transform.LocalPosition = Vector3.Zero;
        transform.LocalRotation = Quaternion.Identity;
        transform.LocalScale = Vector3.One;
    }

    /// <summary>The object of that name itself, or the first below it, depth first.</summary>
    public static Transform? FindTree(this Transform transform, string name)
    {
        if (transform.Object.Name == name)
            return transform;
        foreach (var child in transform.Children)
        {
            if (child.FindTree(name) is { } found)
                return found;
        }
        return null;
    }
}
