/*
 * Wraps a text input in a widget: the properties pass straight through to the input, which the
 * visual draws over a rounded background and keeps inset when resized.
 */
using System.Numerics;
using Engine.Text;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>A text field with a single line.</summary>
public sealed class Field : Widget<Field.Visual>
{
    public string Text { get => View.Input.Text; set => View.Input.Text = value; }

    /// <summary>Shown while the field is empty.</summary>
    public string Prompt { get => View.Input.PromptText; set => View.Input.PromptText = value; }

    public sealed class Visual : GComponent
    {
        readonly GGraph background = new();

        public Visual()
        {
            background.DrawRect(lineWidth: 3, KitColors.Ink, KitColors.Paper, radius: 10);
            Input.TextFormat = new TextStyle { Size = 20, Color = KitColors.Ink };
            Input.VerticalAlign = VerticalAlign.Middle;
            Input.SingleLine = true;
            // Added before the input, so that it lies behind the text.
            AddChild(background);
            AddChild(Input);
        }

        public GTextInput Input { get; } = new();

        protected override void Resized(Vector2 old)
        {
            base.Resized(old);
            background.Size = Size;
            // Applied on both sides: a field of 200 x 40 gets an input of 172 x 32 at 14, 4.
            var margin = new Vector2(14, 4);
            Input.XY = margin;
            Input.Size = Size - 2 * margin;
        }
    }
}
