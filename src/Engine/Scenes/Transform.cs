using System.Numerics;

namespace Engine.Scenes;

/// <summary>Where a scene object is, relative to its parent.</summary>
public sealed class Transform
{
    readonly List<Transform> children = [];
    Vector3 localPosition;
    Quaternion localRotation = Quaternion.Identity;
    Vector3 localScale = Vector3.One;
    Matrix4x4 world = Matrix4x4.Identity;
    bool worldKnown;

    internal Transform(SceneObject owner) => Object = owner;

    public SceneObject Object { get; }

    public Transform? Parent { get; private set; }

    public IReadOnlyList<Transform> Children => children;

    public Vector3 LocalPosition
    {
        get => localPosition;
        set
        {
            localPosition = value;
            Moved();
        }
    }

    public Quaternion LocalRotation
    {
        get => localRotation;
        set
        {
            localRotation = value;
            Moved();
        }
    }

    public Vector3 LocalScale
    {
        get => localScale;
        set
        {
            localScale = value;
            Moved();
        }
    }

    /// <summary>From this object's space to the world's.</summary>
    public ref readonly Matrix4x4 World
    {
        get
        {
            if (!worldKnown)
            {
                world = Matrix4x4.CreateScale(localScale) * Matrix4x4.CreateFromQuaternion(localRotation)
                    * Matrix4x4.CreateTranslation(localPosition);
                if (Parent != null)
                    world *= Parent.World;
                worldKnown = true;
            }
            return ref world;
        }
    }

    public Vector3 Position
    {
        get => World.Translation;
        set => LocalPosition = Parent == null ? value : Vector3.Transform(value, Inverse(Parent.World));
    }

    /// <param name="keepWorldPlace">Stay where it is in the world, instead of where it is relative to its parent.</param>
    public void SetParent(Transform? parent, bool keepWorldPlace = true)
    {
        for (var t = parent; t != null; t = t.Parent)
        {
            if (t == this)
                throw new ArgumentException($"\"{Object.Name}\" can't be its own ancestor");
        }
        if (keepWorldPlace)
        {
            var local = parent == null ? World : World * Inverse(parent.World);
            if (Matrix4x4.Decompose(local, out var scale, out var rotation, out var position))
                (localScale, localRotation, localPosition) = (scale, rotation, position);
        }
        Parent?.children.Remove(this);
        Parent = parent;
        parent?.children.Add(this);
        Moved();
        Object.ParentChanged();
    }

    static Matrix4x4 Inverse(in Matrix4x4 matrix) =>
        Matrix4x4.Invert(matrix, out var inverse) ? inverse : Matrix4x4.Identity;

    void Moved()
    {
        // Who is unknown has only unknown children.
        if (!worldKnown)
            return;
        worldKnown = false;
        foreach (var child in children)
            child.Moved();
    }
}
