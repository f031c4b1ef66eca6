namespace Engine.Ui;

/// <summary>
/// A list of nodes that open and close with a click. A row's child "indent" is as wide as its node lies deep, and its
/// controller "expanded" shows "leaf", "off" or "on".
/// </summary>
[ForScripts]
public sealed class GTree : GList
{
    readonly List<GTreeNode> rows = [];
    readonly Action<object?> show;

    public GTree()
    {
        show = _ => Show();
        RootNode = new GTreeNode { Owner = this, Expanded = true };
        ItemProvider = index => rows[index].ResourceUrl ?? DefaultItem;
        ItemRenderer = ShowNode;
        OnClickItem.Add(context => Toggle(rows[ChildIndexToItemIndex(GetChildIndex((GObject)context.Data!))]));
    }

    /// <summary>Isn't shown itself.</summary>
    public GTreeNode RootNode { get; }

    /// <summary>How much further right each level begins.</summary>
    public float Indent { get; set; } = 20;

    /// <summary>Fills a row beyond its text and icon.</summary>
    public Action<GTreeNode, GObject>? TreeNodeRender { get; set; }

    /// <summary>Selecting one opens those above it.</summary>
    public GTreeNode? SelectedNode
    {
        get => SelectedIndex >= 0 && SelectedIndex < rows.Count ? rows[SelectedIndex] : null;
        set
        {
            for (var above = value?.Parent; above != null; above = above.Parent)
                above.Expanded = true;
            Show();
            SelectedIndex = value == null ? -1 : rows.IndexOf(value);
        }
    }

    public override void Read(UINode node)
    {
        Indent = node.Number("indent", Indent);
        base.Read(node);
    }

    public override void Dispose()
    {
        Timers.Remove(show);
        base.Dispose();
        TreeNodeRender = null;
    }

    /// <summary>Several changes are shown at once.</summary>
    internal void ShowLater()
    {
        if (!Disposed && !Timers.Exists(show))
            Timers.CallLater(show);
    }

    void Show()
    {
        Timers.Remove(show);
        var selected = SelectedNode;
        rows.Clear();
        AddRows(RootNode);
        NumItems = rows.Count;
        SelectedIndex = selected == null ? -1 : rows.IndexOf(selected);
    }

    void AddRows(GTreeNode node)
    {
        foreach (var child in node.Children)
        {
            rows.Add(child);
            if (child.Expanded)
                AddRows(child);
        }
    }

    void ShowNode(int index, GObject row)
    {
        var node = rows[index];
        (row.Text, row.Icon) = (node.Text, node.Icon);
        if (row is GComponent component)
        {
            component.GetChild("indent")?.Width = node.Level * Indent;
            component.GetController("expanded")?.SelectedPage = !node.IsFolder ? "leaf" : node.Expanded ? "on" : "off";
        }
        TreeNodeRender?.Invoke(node, row);
    }

    static void Toggle(GTreeNode node)
    {
        if (node.IsFolder)
            node.Expanded = !node.Expanded;
    }
}
