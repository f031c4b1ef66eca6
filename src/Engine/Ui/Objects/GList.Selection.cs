/*
 * Stores the selection as item indexes, not objects, so it survives when a virtual list recycles
 * its items. Changes go to the sorted set first, and ShowSelection then copies them to the buttons
 * that currently exist.
 */
namespace Engine.Ui;

public partial class GList
{
    readonly SortedSet<int> selected = [];

    /// <summary>The first selected index, or -1.</summary>
    public int SelectedIndex
    {
        get => selected.Count == 0 ? -1 : selected.Min;
        set
        {
            selected.Clear();
            if (value >= 0)
                selected.Add(value);
            ShowSelection();
        }
    }

    public List<int> GetSelection() => [.. selected];

    public void AddSelection(int index, bool scrollToIt = false)
    {
        if (SelectionMode == SelectionMode.Single)
            selected.Clear();
        selected.Add(index);
        ShowSelection();
        if (scrollToIt)
            ScrollToView(index);
    }

    public void ClearSelection() => SelectedIndex = -1;

    void ShowSelection()
    {
        for (int i = 0; i < ChildCount; i++)
            ShowSelection(i);
    }

    void ShowSelection(int childIndex)
    {
        // Without a selection mode, buttons keep their own state.
        if (GetChildAt(childIndex) is not GButton button || SelectionMode == SelectionMode.None)
            return;
        if (button.Mode == ButtonMode.Common)
            button.Mode = ButtonMode.Radio;
        button.Selected = selected.Contains(ChildIndexToItemIndex(childIndex));
    }

    void ClickItem(EventContext context)
    {
        // Find the item that contains the clicked object.
        var item = context.Initiator;
        // Climbs until a direct child of the list is found; clicks outside the items end with
        // null.
        while (item != null && (item as GObject)?.Parent != this)
            item = item.BubblesTo;
        if (item is not GObject clicked)
            return;
        if (context.Type == UIEvent.RightClick)
        {
            Dispatch(UIEvent.RightClickItem, clicked);
            return;
        }
        int index = ChildIndexToItemIndex(GetChildIndex(clicked));
        if (SelectionMode == SelectionMode.Single)
            SelectedIndex = index;
        else if (SelectionMode == SelectionMode.Multiple && !selected.Remove(index))
            selected.Add(index);
        ShowSelection();
        // Sent last, so handlers read the updated selection.
        Dispatch(UIEvent.ClickItem, clicked);
    }
}
