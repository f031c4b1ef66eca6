using System.Numerics;
using Engine.Display;

namespace Engine.Text;

// Keyboard input, and movements that depend on the text's layout.
public sealed partial class TextEditor
{
    /// <summary>
    /// The horizontal position to which the caret returns while it moves through lines of different lengths.
    /// </summary>
    float? column;

    /// <summary>Handles typed text, compositions and keys.</summary>
    /// <param name="shown">The layout of <see cref="Shown"/>.</param>
    /// <returns>False if the key has no effect, such as Enter in a single-line field.</returns>
    public bool Handle(in InputEvent input, TextLayout shown)
    {
        switch (input.Kind)
        {
            case InputKind.Text:
                Insert(input.Text ?? "");
                return true;
            case InputKind.Composing:
                Compose(input.Text ?? "", input.Code);
                return true;
            case InputKind.KeyDown:
                // During a composition, keys belong to the input method.
                return Composing.Length > 0 || Press(input, shown);
            default:
                return false;
        }
    }

    /// <summary>
    /// Moves the caret up (negative) or down. Beyond the first or last line, it moves to the start or end of the text.
    /// </summary>
    public void MoveLines(int by, TextLayout shown, bool select = false)
    {
        var caret = shown.CaretAt(ShownCaret);
        float x = column ?? caret.X;
        int line = shown.LineAt(ShownCaret) + by;
        if (line < 0)
            MoveTo(0, select);
        else if (line >= shown.Lines.Count)
            MoveTo(Text.Length, select);
        else
            MoveTo(FromShown(shown.IndexAt(new Vector2(x, shown.Lines[line].Y))), select);
        column = x;
    }

    bool Press(in InputEvent input, TextLayout shown)
    {
        var (key, modifiers) = (input.Key, input.Modifiers);
        bool select = modifiers.HasFlag(Modifiers.Shift);
        // Together with Alt, Control types characters, such as the Polish "ą".
        bool command = (modifiers & (Modifiers.Control | Modifiers.Meta)) != 0 && !modifiers.HasFlag(Modifiers.Alt);
        var line = shown.Lines[shown.LineAt(ShownCaret)];
        switch (key)
        {
            case Key.Left or Key.Right:
                Step(key == Key.Right != line.RightToLeft, command, select);
                return true;
            case Key.Up or Key.Down when Multiline || shown.Lines.Count > 1:
                MoveLines(key == Key.Up ? -1 : 1, shown, select);
                return true;
            case Key.Home:
                MoveTo(command ? 0 : FromShown(line.Start), select);
                return true;
            case Key.End:
                MoveTo(command ? Text.Length : FromShown(shown.LastIndexOf(line)), select);
                return true;
            case Key.Backspace:
                DeleteBack(command);
                return true;
            case Key.Delete:
                DeleteForward(command);
                return true;
            case Key.Enter when Multiline:
                Insert("\n");
                return true;
        }
        return command && PressCommand(input.Letter, select);
    }

    void Step(bool forward, bool word, bool select)
    {
        if (HasSelection && !select)
            MoveTo(forward ? SelectionEnd : SelectionStart);
        else if (forward)
            MoveTo(word ? TextSteps.NextWord(Text, Caret) : TextSteps.Next(Text, Caret), select);
        else
            MoveTo(word ? TextSteps.PreviousWord(Text, Caret) : TextSteps.Previous(Text, Caret), select);
    }

    bool PressCommand(Key letter, bool shift)
    {
        Action? action = letter switch
        {
            Key.A => SelectAll,
            Key.C => Copy,
            Key.X => Cut,
            Key.V => Paste,
            Key.Z => shift ? Redo : Undo,
            Key.Y => Redo,
            _ => null,
        };
        action?.Invoke();
        return action != null;
    }
}
