namespace Engine.Ui;

/// <summary>A node of a <see cref="GTree"/>.</summary>
/// <param name="resourceUrl">The component for the node's row. Null means the tree's default.</param>
[ForScripts]
public sealed class GTreeNode(string? resourceUrl = null)
{
    readonly List<GTreeNode> children = [];

    public string? ResourceUrl { get; } = resourceUrl;

    public string Text { get; set => Change(ref field, value); } = "";

    public string Icon { get; set => Change(ref field, value); } = "";

    /// <summary>Custom data of the caller.</summary>
    public object? Data { get; set; }

    public GTreeNode? Parent { get; private set; }

    public IReadOnlyList<GTreeNode> Children => children;

    public bool IsFolder => children.Count > 0;

    /// <summary>Whether the children are visible.</summary>
    public bool Expanded { get; set => Change(ref field, value); }

    /// <summary>0 for children of the root node.</summary>
    public int Level => Parent == null ? -1 : Parent.Level + 1;

    /// <summary>Only set for the root node.</summary>
    internal GTree? Owner { get; init; }

    public GTree? Tree => Parent == null ? Owner : Parent.Tree;

    public GTreeNode AddChild(GTreeNode child) => AddChildAt(child, children.Count);

    public GTreeNode AddChildAt(GTreeNode child, int index)
    {
        for (var ancestor = this; ancestor != null; ancestor = ancestor.Parent)
        {
            if (ancestor == child)
                throw new ArgumentException("A node can't be its own ancestor");
        }
        child.Parent?.RemoveChild(child);
        children.Insert(Math.Clamp(index, 0, children.Count), child);
        child.Parent = this;
        Tree?.ShowLater();
        return child;
    }

    public void RemoveChild(GTreeNode child)
    {
        if (!children.Remove(child))
            return;
        Tree?.ShowLater();
        child.Parent = null;
    }

    public void RemoveChildren()
    {
        while (children.Count > 0)
            RemoveChild(children[^1]);
    }

    void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Tree?.ShowLater();
    }
}
