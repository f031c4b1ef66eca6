using System.Numerics;
using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A text with markup that may grow longer than its area: one sees its end, and can scroll back.</summary>
public sealed class Output : Widget<Output.Face>
{
    public string Text { get => View.Lines.Text; set => View.Lines.Text = value; }

    /// <summary>The text on its paper.</summary>
    public sealed class Face : GComponent
    {
        const float Edge = 10;

        readonly GGraph paper = new() { Touchable = false };
        readonly GComponent view = new();

        public Face()
        {
            paper.DrawRect(3, KitColors.Ink, KitColors.Paper, 10);
            Lines.TextFormat = new TextStyle { Size = 16, Color = KitColors.Ink };
            Lines.AutoSize = AutoSize.Height;
            view.AddChild(Lines);
            view.SetOverflow(Overflow.Scroll);
            view.ScrollPane!.StayAtEnd = true;
            AddChild(paper);
            AddChild(view);
        }

        public GRichTextField Lines { get; } = new();

        protected override void Resized(Vector2 old)
        {
            base.Resized(old);
            paper.Size = Size;
            view.XY = new Vector2(Edge);
            view.Size = Size - new Vector2(2 * Edge);
            Lines.Width = view.Width;
        }
    }
}
