namespace Engine.Ui;

/// <summary>A context menu. Its component must contain a list named "list".</summary>
[ForScripts]
public sealed class PopupMenu : IDisposable
{
    readonly GList list;

    /// <param name="resourceUrl">Null means <see cref="UISettings.PopupMenu"/>.</param>
    public PopupMenu(string? resourceUrl = null)
    {
        string url = resourceUrl ?? UISettings.PopupMenu;
        ContentPane = UIPackage.CreateObjectFromUrl(url) as GComponent
            ?? throw new ArgumentException($"\"{url}\" isn't a component");
        list = ContentPane.GetChild("list") as GList ?? throw new ArgumentException($"{url} has no list \"list\"");
        ContentPane.KeptByPool = true;
        list.SelectionMode = SelectionMode.None;
        list.OnClickItem.Add(Choose);
    }

    public GComponent ContentPane { get; }

    /// <summary>The number of items that the menu shows at a time. Its list scrolls to the others.</summary>
    public int MaxVisibleItems { get; set; } = int.MaxValue;

    /// <returns>The new item. Set Grayed to disable it, or Selected to mark it.</returns>
    public GObject AddItem(string caption, Action? chosen = null)
    {
        var item = list.AddItemFromPool();
        (item.Text, item.Data, item.Grayed) = (caption, chosen, false);
        return item;
    }

    public void ClearItems() => list.RemoveChildrenToPool();

    public void Show(GObject? target = null, PopupDirection direction = PopupDirection.Auto)
    {
        list.ResizeContainer(ContentPane, MaxVisibleItems);
        GRoot.Instance.ShowPopup(ContentPane, target, direction);
    }

    public void Hide()
    {
        if (ContentPane.Parent != null)
            GRoot.Instance.HidePopup(ContentPane);
    }

    public void Dispose()
    {
        Hide();
        ContentPane.Dispose();
    }

    void Choose(EventContext context)
    {
        var item = (GObject)context.Data!;
        if (item.Grayed)
            return;
        Hide();
        (item.Data as Action)?.Invoke();
    }
}
