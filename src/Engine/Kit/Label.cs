using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A text with line breaks. It shrinks if it is too long for the area.</summary>
public sealed class Label : Widget<GTextField>
{
    public Label()
    {
        View.AutoSize = AutoSize.Shrink;
        View.TextFormat = new TextStyle { Size = 20, Color = KitColors.Ink };
        (View.Align, View.VerticalAlign) = (HorizontalAlign.Center, VerticalAlign.Middle);
    }

    public string Text { get => View.Text; set => View.Text = value; }

    public TextStyle Style { get => View.TextFormat; set => View.TextFormat = value; }

    public HorizontalAlign Align { get => View.Align; set => View.Align = value; }
}
