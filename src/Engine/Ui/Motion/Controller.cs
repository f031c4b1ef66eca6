namespace Engine.Ui;

/// <summary>
/// Selects one of several named pages of a component. Gears change the component's children when another page is selected.
/// </summary>
[ForScripts]
public sealed class Controller(string name, IEnumerable<string> pages) : EventDispatcher
{
    readonly List<string> pages = [.. pages];
    int selected;

    public string Name { get; } = name;

    public GComponent? Parent { get; internal set; }

    public int SelectedIndex
    {
        get => selected;
        set
        {
            value = Math.Clamp(value, 0, Math.Max(0, pages.Count - 1));
            if (selected == value)
                return;
            selected = value;
            Parent?.ApplyController(this);
            Dispatch(UIEvent.Changed);
        }
    }

    public string SelectedPage
    {
        get => selected < pages.Count ? pages[selected] : "";
        set
        {
            if (pages.IndexOf(value) is >= 0 and int index)
                SelectedIndex = index;
        }
    }

    public EventListener OnChanged => On(UIEvent.Changed);

    public bool HasPage(string page) => pages.Contains(page);
}
