/*
 * Forwards text, icon and color to two children that Constructed looks up by name once they exist.
 * Before that, or if a child is missing, the getters return defaults and the setters do nothing.
 */
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>A component that shows its text in the child "title" and its icon in the child "icon".</summary>
[ForScripts]
public class GLabel : GComponent
{
    public override string Text
    {
        get => TitleObject?.Text ?? "";
        set
        {
            if (TitleObject is not { } title)
                return;
            // TextAssigned follows the assignment, so it sees the new text. Without a title it
            // isn't called.
            title.Text = value;
            TextAssigned();
        }
    }

    public string Title { get => Text; set => Text = value; }

    public override string Icon
    {
        get => IconObject?.Icon ?? "";
        set => IconObject?.Icon = value;
    }

    public override Color Color
    {
        get => TitleObject?.Color ?? Color.White;
        set => TitleObject?.Color = value;
    }

    protected GObject? TitleObject { get; private set; }

    protected GObject? IconObject { get; private set; }

    protected override void Constructed(UINode description)
    {
        TitleObject = GetChild("title");
        IconObject = GetChild("icon");
    }

    public override void Read(UINode node)
    {
        base.Read(node);
        // Comes after the base class has handled "text", so "title" is applied last if the node
        // has both.
        if (node.Has("title"))
            UIHost.Current.ShowPackageText(this, node.Text("title"));
        if (node.Has("titleColor"))
            Color = node.Color("titleColor", Color);
        if (node.Has("titleSize") && TitleObject is GTextField title)
            title.FontSize = node.Number("titleSize");
    }
}
