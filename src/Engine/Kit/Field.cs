using System.Numerics;
using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A line that the player types into.</summary>
public sealed class Field : Widget<Field.Face>
{
    public string Text { get => View.Input.Text; set => View.Input.Text = value; }

    /// <summary>Seen while nothing is typed.</summary>
    public string Prompt { get => View.Input.PromptText; set => View.Input.PromptText = value; }

    /// <summary>The line on its paper.</summary>
    public sealed class Face : GComponent
    {
        readonly GGraph paper = new();

        public Face()
        {
            paper.DrawRect(3, KitColors.Ink, KitColors.Paper, 10);
            Input.TextFormat = new TextStyle { Size = 20, Color = KitColors.Ink };
            Input.VerticalAlign = VerticalAlign.Middle;
            Input.SingleLine = true;
            AddChild(paper);
            AddChild(Input);
        }

        public GTextInput Input { get; } = new();

        protected override void Resized(Vector2 old)
        {
            base.Resized(old);
            paper.Size = Size;
            Input.XY = new Vector2(14, 4);
            Input.Size = Size - new Vector2(28, 8);
        }
    }
}
