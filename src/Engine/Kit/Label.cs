using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A text. Its lines break at the area's width, and it shrinks where it would be too high.</summary>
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
