/*
 * Redraws an editable text from the state of its editor in each frame. Build sets up the editor,
 * and Draw passes it the input and then builds the texts again. AddTexts turns the shown text,
 * selection, composed text and caret into boxes around one layout, which Draw also uses to find
 * the character under the pointer.
 */
using System.Drawing;
using System.Numerics;
using Engine.Display;
using Engine.Text;
using Color = Engine.Graphics.Color;

namespace Scenes;

/// <summary>An input field to type in, with selection, input-method text and both writing directions.</summary>
public sealed class Typing : TextScene
{
    const float Left = 24;
    const float Top = 24;

    static readonly Color selected = Ink.Of("#e9b96a");

    readonly TextLayout layout = new() { Width = 592, Wrap = true };
    readonly List<RectangleF> areas = [];
    TextEditor editor = new();

    protected override void AddTexts()
    {
        AddBox(16, 16, 608, 200, Ink.Of("#fbf4e2"));
        layout.SetText(editor.Shown, Plain with { Size = 20 });
        // The list serves two passes. Without clearing it, the selection would be underlined too.
        areas.Clear();
        layout.AddSelection(editor.ShownSelectionStart, editor.ShownSelectionEnd, areas);
        foreach (var area in areas)
            AddBox(Left + area.X, Top + area.Y, area.Width, area.Height, selected);
        areas.Clear();
        // The start is counted back from the end: an end of 9 and 3 composed characters give 6 to
        // 9.
        layout.AddSelection(editor.ComposingEnd - editor.Composing.Length, editor.ComposingEnd, areas);
        foreach (var area in areas)
            AddBox(Left + area.X, Top + area.Bottom - 2, area.Width, 1, Ink.Pen);
        Add(Left, Top, layout);
        var caret = layout.CaretAt(editor.ShownCaret);
        AddBox(Left + caret.X - 0.5f, Top + caret.Y, 1.5f, caret.Height, Ink.Of("#a8452c"));
    }

    protected override void Build()
    {
        editor = new TextEditor
        {
            Multiline = true,
            ReadClipboard = () => Screen.Window.Clipboard,
            WriteClipboard = text => Screen.Window.Clipboard = text,
        };
        editor.SetText("Type here. النار تبعد الليل, said the traveller,\nand the friends 火堆 came. ผู้ใหญ่ที่นี่");
        editor.Select(6, 24);
        Screen.Window.SetTextInput(true);
        base.Build();
    }

    protected override void Draw()
    {
        foreach (var input in Screen.Events)
        {
            // From window to layout coordinates: at a scale of 2, (148, 88) becomes (74, 44), then
            // (50, 20).
            var point = new Vector2(input.X, input.Y) / Scale - new Vector2(Left, Top);
            if (input.Kind == InputKind.PointerDown)
                editor.MoveTo(editor.FromShown(layout.IndexAt(point)));
            else if (input.Kind == InputKind.PointerMove && Pointer.IsHeld(button: 1))
                editor.MoveTo(editor.FromShown(layout.IndexAt(point)), select: true);
            else
                editor.Handle(input, layout);
        }
        // Only the base is built again. This class's own Build would replace the editor and lose
        // what was typed.
        base.Build();
        base.Draw();
    }
}
