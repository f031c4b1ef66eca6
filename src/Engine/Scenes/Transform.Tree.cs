namespace Engine.Scenes;

public sealed partial class Transform
{
    readonly List<Transform> children = [];

    public Transform? Parent { get; private set; }

    public IReadOnlyList<Transform> Children => children;

    /// <summary>
    /// The index among the parent's children, or 0 without a parent. Too high values mean the last position.
    /// </summary>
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

    /// <param name="keepWorldPlace">
    /// Whether the world position, rotation and scale stay the same, instead of the local ones.
    /// </param>
    public void SetParent(Transform? parent, bool keepWorldPlace = true)
    {
        if (parent == Parent)
            return;
        if (parent != null && parent.IsWithin(this))
            throw new ArgumentException($"\"{Object.Name}\" can't be its own ancestor");
        if (parent is { Object.Alive: false })
            throw new ArgumentException($"\"{parent.Object.Name}\" was destroyed and can't get children");
        var (worldMatrix, rotation) = keepWorldPlace ? (World, Rotation) : default;
        Parent?.children.Remove(this);
        Parent = parent;
        parent?.children.Add(this);
        Moved();
        SortingGroup.TreeChanged();
        if (keepWorldPlace)
        {
            Position = worldMatrix.Translation;
            Rotation = rotation;
            LocalScale = GetScale(parent == null ? worldMatrix : worldMatrix * parent.FromWorld, localRotation);
        }
        Object.ParentChanged();
    }

    /// <summary>Whether this is the given object or one of its descendants.</summary>
    public bool IsWithin(Transform ancestor)
    {
        for (var t = this; t != null; t = t.Parent)
        {
            if (t == ancestor)
                return true;
        }
        return false;
    }

    /// <summary>Finds a descendant by a path such as "door/root".</summary>
    public Transform? Find(string path)
    {
        var found = this;
        foreach (var part in path.AsSpan().Split('/'))
        {
            found = found.FindChild(path.AsSpan(part));
            if (found == null)
                return null;
        }
        return found;
    }

    /// <summary>Whether the object's path ends with the given one.</summary>
    internal bool MatchesPath(ReadOnlySpan<char> path)
    {
        if (path.SequenceEqual(Object.Name))
            return true;
        int slash = path.LastIndexOf('/');
        return slash >= 0 && path[(slash + 1)..].SequenceEqual(Object.Name)
            && Parent != null && Parent.MatchesPath(path[..slash]);
    }

    Transform? FindChild(ReadOnlySpan<char> name)
    {
        foreach (var child in children)
        {
            if (name.SequenceEqual(child.Object.Name))
                return child;
        }
        return null;
    }
}
