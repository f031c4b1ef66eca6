/*
 * Puts a text field into a scrolling view in front of a drawn background, and fits all three to
 * the new size on each resize, so that the text keeps the view's width and only its height follows
 * the content.
 */
using System.Numerics;
using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A text with markup. If it is too long for the area, the end is visible, and the player can scroll back.</summary>
public sealed class Output : Widget<Output.Visual>
{
    public string Text { get => View.Lines.Text; set => View.Lines.Text = value; }

    public sealed class Visual : GComponent
    {
        const float Edge = 10;

        readonly GGraph background = new() { Touchable = false };
        readonly GComponent view = new();

        public Visual()
        {
            background.DrawRect(lineWidth: 3, KitColors.Ink, KitColors.Paper, radius: 10);
            Lines.TextFormat = new TextStyle { Size = 16, Color = KitColors.Ink };
            Lines.AutoSize = AutoSize.Height;
            view.AddChild(Lines);
            view.SetOverflow(Overflow.Scroll);
            // Comes after SetOverflow, because ScrollPane can be null until the view scrolls.
            view.ScrollPane!.StayAtEnd = true;
            AddChild(background);
            AddChild(view);
        }

        public GRichTextField Lines { get; } = new();

        protected override void Resized(Vector2 old)
        {
            base.Resized(old);
            background.Size = Size;
            view.XY = new Vector2(Edge);
            // The edge counts on both sides: a size of 300 by 100 leaves 280 by 80.
            view.Size = Size - new Vector2(2 * Edge);
            Lines.Width = view.Width;
        }
    }
}
