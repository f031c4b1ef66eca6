namespace Engine.Scenes;

public sealed partial class Transform
{
    readonly List<Transform> children = [];

    public Transform? Parent { get; private set; }

    /// <summary>In their order, which also is that of lists made from them.</summary>
    public IReadOnlyList<Transform> Children => children;

    /// <summary>The place among its parent's children; 0 without a parent. Too high a number means the last place.</summary>
    public int Index
    {
        get => Parent?.children.IndexOf(this) ?? 0;
        set
        {
            if (Parent == null)
                return;
            Parent.children.Remove(this);
            Parent.children.Insert(Math.Clamp(value, 0, Parent.children.Count), this);
        }
    }

    /// <param name="keepWorldPlace">Stay where it is in the world, instead of where it is relative to its parent.</param>
    public void SetParent(Transform? parent, bool keepWorldPlace = true)
    {
        if (parent == Parent)
            return;
        if (parent != null && parent.IsWithin(this))
            throw new ArgumentException($"\"{Object.Name}\" can't be its own ancestor");
        if (parent is { Object.Alive: false })
            throw new ArgumentException($"\"{parent.Object.Name}\" was destroyed and takes no children");
        var (place, rotation) = keepWorldPlace ? (World, Rotation) : default;
        Parent?.children.Remove(this);
        Parent = parent;
        parent?.children.Add(this);
        Moved();
        SortingGroup.TreeChanged();
        if (keepWorldPlace)
        {
            Position = place.Translation;
            Rotation = rotation;
            LocalScale = ScaleWithin(parent == null ? place : place * parent.FromWorld, localRotation);
        }
        Object.ParentChanged();
    }

    /// <summary>Whether it is that one or somewhere below it.</summary>
    public bool IsWithin(Transform ancestor)
    {
        for (var t = this; t != null; t = t.Parent)
        {
            if (t == ancestor)
                return true;
        }
        return false;
    }

    /// <summary>The child at the end of a path of names such as "door/root".</summary>
    public Transform? Find(string path)
    {
        var found = this;
        foreach (var part in path.AsSpan().Split('/'))
        {
            found = found.Child(path.AsSpan(part));
            if (found == null)
                return null;
        }
        return found;
    }

    /// <summary>Whether its name, with those of its parents before it, ends in such a path.</summary>
    internal bool IsAt(ReadOnlySpan<char> path)
    {
        if (path.SequenceEqual(Object.Name))
            return true;
        int slash = path.LastIndexOf('/');
        return slash >= 0 && path[(slash + 1)..].SequenceEqual(Object.Name) && Parent != null && Parent.IsAt(path[..slash]);
    }

    Transform? Child(ReadOnlySpan<char> name)
    {
        foreach (var child in children)
        {
            if (name.SequenceEqual(child.Object.Name))
                return child;
        }
        return null;
    }
}
