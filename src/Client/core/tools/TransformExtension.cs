/*
 * Resets a transform relative to its parent and searches a hierarchy by name.
 */
using System.Numerics;
using Engine.Scenes;

namespace Game;

[ForScripts]
public static class TransformExtension
{
    public static void Reset(this Transform transform)
    {
        transform.LocalPosition = Vector3.Zero;
        transform.LocalRotation = Quaternion.Identity;
        transform.LocalScale = Vector3.One;
    }

    /// <summary>Finds the object with that name among this one and its descendants, depth-first.</summary>
    public static Transform? FindTree(this Transform transform, string name)
    {
        if (transform.Object.Name == name)
            return transform;
        // A child's whole subtree is searched before its next sibling, so with repeated names a
        // deep match can win over one nearer the root.
        foreach (var child in transform.Children)
        {
            if (child.FindTree(name) is { } found)
                return found;
        }
        return null;
    }
}
