namespace Engine.Ui;

/// <summary>One row of a <see cref="GTree"/>, with those below it.</summary>
/// <param name="resourceUrl">The component of its row, if not the tree's usual one.</param>
[ForScripts]
public sealed class GTreeNode(string? resourceUrl = null)
{
    readonly List<GTreeNode> children = [];

    public string? ResourceUrl { get; } = resourceUrl;

    public string Text { get; set => Change(ref field, value); } = "";

    public string Icon { get; set => Change(ref field, value); } = "";

    /// <summary>For the caller's own use.</summary>
    public object? Data { get; set; }

    public GTreeNode? Parent { get; private set; }

    public IReadOnlyList<GTreeNode> Children => children;

    public bool IsFolder => children.Count > 0;

    /// <summary>Those below it are shown.</summary>
    public bool Expanded { get; set => Change(ref field, value); }

    /// <summary>0 for those right below the tree's root.</summary>
    public int Level => Parent == null ? -1 : Parent.Level + 1;

    /// <summary>Set on the root alone.</summary>
    internal GTree? Owner { get; init; }

    public GTree? Tree => Parent == null ? Owner : Parent.Tree;

    public GTreeNode AddChild(GTreeNode child) => AddChildAt(child, children.Count);

    public GTreeNode AddChildAt(GTreeNode child, int index)
    {
        for (var above = this; above != null; above = above.Parent)
        {
            if (above == child)
                throw new ArgumentException("A node can't lie below itself");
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
