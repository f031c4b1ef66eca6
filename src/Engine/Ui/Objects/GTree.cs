namespace Engine.Ui;

/// <summary>
/// A list of nodes that can be expanded. In each row, the width of the child "indent" shows the node's level, and the
/// controller "expanded" has the pages "leaf", "off" and "on".
/// </summary>
[ForScripts]
public sealed class GTree : GList
{
    readonly List<GTreeNode> rows = [];
    readonly Action<object?> showCallback;

    public GTree()
    {
        showCallback = _ => Show();
        RootNode = new GTreeNode { Owner = this, Expanded = true };
        ItemProvider = index => rows[index].ResourceUrl ?? DefaultItem;
        ItemRenderer = ShowNode;
        OnClickItem.Add(context => Toggle(rows[ChildIndexToItemIndex(GetChildIndex((GObject)context.Data!))]));
    }

    /// <summary>The invisible parent of the first level.</summary>
    public GTreeNode RootNode { get; }

    /// <summary>The additional indentation of each level.</summary>
    public float Indent { get; set; } = 20;

    /// <summary>Called for each visible row after its text and icon were set, to show more data.</summary>
    public Action<GTreeNode, GObject>? TreeNodeRender { get; set; }

    /// <summary>Selecting a node expands its parents.</summary>
    public GTreeNode? SelectedNode
    {
        get => SelectedIndex >= 0 && SelectedIndex < rows.Count ? rows[SelectedIndex] : null;
        set
        {
            for (var ancestor = value?.Parent; ancestor != null; ancestor = ancestor.Parent)
                ancestor.Expanded = true;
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
        Timers.Remove(showCallback);
        base.Dispose();
        TreeNodeRender = null;
    }

    /// <summary>Updates the rows once after several changes.</summary>
    internal void ShowLater()
    {
        if (!Disposed && !Timers.Exists(showCallback))
            Timers.CallLater(showCallback);
    }

    void Show()
    {
        Timers.Remove(showCallback);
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
