/*
 * Shows the chosen item as the button's text and offers the others in a popup. Constructed creates
 * the dropdown once and connects the handlers; Open refills its list from the items on each
 * opening, and Choose turns the clicked row back into an index. Setting SelectedIndex updates the
 * text, but only a choice in the list raises the Changed event here.
 */
namespace Engine.Ui;

/// <summary>A button that opens a list of choices. Its component "dropdown" must contain a list named "list".</summary>
[ForScripts]
public class GComboBox : GButton
{
    /// <summary>Longer lists have a scroll bar.</summary>
    const int MaxVisibleItems = 8;

    string[] items = [];
    GComponent? dropdown;
    GList? list;

    public IReadOnlyList<string> Items
    {
        get => items;
        set
        {
            items = [.. value];
            // Keeps the index within a shorter list: index 4 with 3 items becomes 2, and an empty
            // list gives -1. The assignment also refreshes the text when the index stays the same.
            SelectedIndex = Math.Min(SelectedIndex, items.Length - 1);
        }
    }

    /// <summary>The values of the items, if they differ from the displayed texts.</summary>
    public IReadOnlyList<string> Values { get; set; } = [];

    public int SelectedIndex
    {
        get;
        set
        {
            field = value;
            Text = value >= 0 && value < items.Length ? items[value] : "";
        }
    } = -1;

    /// <summary>
    /// Falls back to the displayed text if the index has no entry in Values.
    /// </summary>
    public string Value => SelectedIndex >= 0 && SelectedIndex < Values.Count ? Values[SelectedIndex] : Text;

    public override void Read(UINode node)
    {
        base.Read(node);
        if (node.Has("items"))
            Items = node.Text("items").Split('|');
        // Must follow Items, because the setter looks up the text there.
        SelectedIndex = (int)node.Number("selected", SelectedIndex);
    }

    public override void Dispose()
    {
        // The dropdown is a popup of the root and not added to this button, so it is disposed
        // here.
        if (!Disposed)
            dropdown?.Dispose();
        base.Dispose();
    }

    protected override void Constructed(UINode description)
    {
        base.Constructed(description);
        string url = description.Text("dropdown");
        dropdown = UIPackage.CreateObjectFromUrl(PackageItem!.Owner.ToUrl(url)) as GComponent;
        list = dropdown?.GetChild("list") as GList;
        // Returning before the handlers are connected is what lets Open and Choose rely on both
        // fields not being null.
        if (dropdown == null || list == null)
        {
            Log.Error($"The combo box {PackageItem!.Url} needs a component \"{url}\" with a list \"list\"");
            return;
        }
        dropdown.KeptByPool = true;
        list.OnClickItem.Add(Choose);
        OnClick.Add(_ => Open());
    }

    void Open()
    {
        // The dropdown has a parent while it is shown, so a second click closes it.
        if (dropdown!.Parent != null)
        {
            Root.HidePopup(dropdown);
            return;
        }
        dropdown.Width = Width;
        list!.RemoveChildrenToPool();
        foreach (string item in items)
            list.AddItemFromPool().Text = item;
        list.SelectedIndex = SelectedIndex;
        list.ResizeContainer(dropdown, MaxVisibleItems);
        Root.ShowPopup(dropdown, this);
    }

    void Choose(EventContext context)
    {
        // The row number equals the item index because Open adds the rows in the order of the
        // items.
        SelectedIndex = list!.GetChildIndex((GObject)context.Data!);
        Root.HidePopup(dropdown);
        Dispatch(UIEvent.Changed);
    }
}
