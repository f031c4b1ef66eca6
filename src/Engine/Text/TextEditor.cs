using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Engine.Text;

/// <summary>
/// The logic of a text field without its drawing: typing, caret, selection, clipboard, undo, and compositions of input
/// methods. Indices never split combined characters such as emoji.
/// </summary>
[ForScripts]
public sealed partial class TextEditor
{
    const int MaxUndoSteps = 100;
    const char PasswordCharacter = '\u2022';

    readonly List<Snapshot> undo = [];
    readonly List<Snapshot> redo = [];
    Regex? restrict;
    int composingCaret;
    /// <summary>Whether the previous change was typing, so that further typing is undone together with it.</summary>
    bool typing;

    /// <summary>Raised when the player or a script has changed the text.</summary>
    public event Action? Changed;

    public string Text { get; private set; } = "";

    /// <summary>The position for typing, and one end of the selection.</summary>
    public int Caret { get; private set; }

    /// <summary>The other end of the selection.</summary>
    public int Anchor { get; private set; }

    public int SelectionStart => Math.Min(Caret, Anchor);

    public int SelectionEnd => Math.Max(Caret, Anchor);

    public bool HasSelection => Caret != Anchor;

    public string SelectedText => Text[SelectionStart..SelectionEnd];

    /// <summary>
    /// The unfinished text of an input method. It is shown at the caret, but isn't part of <see cref="Text"/>.
    /// </summary>
    public string Composing { get; private set; } = "";

    public bool Multiline { get; set; }

    public bool Password { get; set; }

    /// <summary>The maximum number of visible characters, or 0 for no limit.</summary>
    public int MaxLength { get; set; }

    /// <summary>A regular expression that each character must match. Other characters are ignored.</summary>
    public string? Restrict
    {
        get => restrict?.ToString();
        set
        {
            try
            {
                restrict = string.IsNullOrEmpty(value) ? null : new Regex(value, RegexOptions.NonBacktracking);
            }
            catch (Exception e) when (e is ArgumentException or NotSupportedException)
            {
                Log.Error($"An input field can't use the pattern \"{value}\": {e.Message}");
            }
        }
    }

    public Func<string>? ReadClipboard { get; set; }

    public Action<string>? WriteClipboard { get; set; }

    /// <summary>The visible text, with the composition, and with dots for a password.</summary>
    public string Shown
    {
        get
        {
            string shown = Composing.Length == 0 ? Text : Text.Insert(Caret, Composing);
            return Password ? new string(PasswordCharacter, CountCharacters(shown)) : shown;
        }
    }

    /// <summary>The caret's index in <see cref="Shown"/>.</summary>
    public int ShownCaret => ToShown(Caret) + ComposedLength(composingCaret);

    /// <summary>The start of the selection in <see cref="Shown"/>.</summary>
    public int ShownSelectionStart => ToShown(SelectionStart);

    public int ShownSelectionEnd => ToShown(SelectionEnd);

    /// <summary>The end of the composition in <see cref="Shown"/>. The composition starts at <see cref="Caret"/>.</summary>
    public int ComposingEnd => ToShown(Caret) + ComposedLength(Composing.Length);

    /// <summary>Replaces the text and clears the undo history.</summary>
    public void SetText(string text)
    {
        text = Accept(text, MaxLength > 0 ? MaxLength : int.MaxValue);
        undo.Clear();
        redo.Clear();
        typing = false;
        column = null;
        EndComposing();
        if (text == Text)
            return;
        Text = text;
        Caret = Anchor = text.Length;
        Changed?.Invoke();
    }

    /// <summary>Replaces the selection with typed or pasted text. Characters that aren't allowed are skipped.</summary>
    public void Insert(string text)
    {
        EndComposing();
        int maxCount = MaxLength == 0 ? int.MaxValue : MaxLength - CountCharacters(Text) + CountCharacters(SelectedText);
        text = Accept(text, maxCount);
        if (text.Length == 0)
            return;
        bool isSingleCharacter = TextSteps.Next(text, 0) == text.Length;
        Replace(SelectionStart, SelectionEnd, text, mergeUndo: isSingleCharacter && !HasSelection);
    }

    /// <summary>
    /// Shows the composition of an input method. An empty string ends it. Call <see cref="Insert"/> with the text that the player accepts.
    /// </summary>
    /// <param name="caret">The position of the input method's caret in the composition.</param>
    public void Compose(string text, int caret)
    {
        if (text.Length > 0 && HasSelection)
            Replace(SelectionStart, SelectionEnd, "", mergeUndo: false);
        Composing = text;
        composingCaret = TextSteps.Snap(text, caret);
    }

    /// <summary>Deletes the selection, or the character or word before the caret.</summary>
    public void DeleteBack(bool word = false) =>
        Delete(word ? TextSteps.PreviousWord(Text, Caret) : TextSteps.Previous(Text, Caret), Caret);

    /// <summary>Deletes the selection, or the character or word after the caret.</summary>
    public void DeleteForward(bool word = false) =>
        Delete(Caret, word ? TextSteps.NextWord(Text, Caret) : TextSteps.Next(Text, Caret));

    /// <param name="select">Whether to extend the selection instead of removing it.</param>
    public void MoveTo(int index, bool select = false)
    {
        Caret = TextSteps.Snap(Text, index);
        if (!select)
            Anchor = Caret;
        typing = false;
        column = null;
    }

    public void Select(int start, int end)
    {
        MoveTo(start);
        MoveTo(end, select: true);
    }

    public void SelectAll() => Select(0, Text.Length);

    public void SelectWord(int index)
    {
        var (start, end) = TextSteps.WordAt(Text, index);
        Select(start, end);
    }

    /// <summary>Copies the selection, except from password fields.</summary>
    public void Copy()
    {
        if (HasSelection && !Password)
            WriteClipboard?.Invoke(SelectedText);
    }

    public void Cut()
    {
        if (!HasSelection || Password)
            return;
        Copy();
        Replace(SelectionStart, SelectionEnd, "", mergeUndo: false);
    }

    public void Paste() => Insert(ReadClipboard?.Invoke() ?? "");

    public void Undo() => Restore(undo, redo);

    public void Redo() => Restore(redo, undo);

    /// <summary>Converts an index in <see cref="Shown"/> to one in <see cref="Text"/>.</summary>
    public int FromShown(int shown)
    {
        int start = ToShown(Caret);
        if (shown > start)
            shown = Math.Max(start, shown - ComposedLength(Composing.Length));
        if (!Password)
            return TextSteps.Snap(Text, shown);
        int index = 0;
        for (int i = 0; i < shown; i++)
            index = TextSteps.Next(Text, index);
        return index;
    }

    int ComposedLength(int end) => Password ? CountCharacters(Composing.AsSpan(0, end)) : end;

    int ToShown(int index) => Password ? CountCharacters(Text.AsSpan(0, index)) : index;

    void EndComposing() => (Composing, composingCaret) = ("", 0);

    void Delete(int start, int end)
    {
        if (HasSelection)
            (start, end) = (SelectionStart, SelectionEnd);
        if (start < end)
            Replace(start, end, "", mergeUndo: false);
    }

    /// <param name="mergeUndo">
    /// Whether the change is undone together with the previous one, as with consecutive typing.
    /// </param>
    void Replace(int start, int end, string with, bool mergeUndo)
    {
        if (!mergeUndo || !typing)
            SaveSnapshot(undo);
        redo.Clear();
        typing = mergeUndo;
        column = null;
        Text = string.Concat(Text.AsSpan(0, start), with, Text.AsSpan(end));
        // New marks may combine with the previous character.
        Caret = Anchor = TextSteps.Snap(Text, start + with.Length);
        Changed?.Invoke();
    }

    void SaveSnapshot(List<Snapshot> history)
    {
        if (history.Count == MaxUndoSteps)
            history.RemoveAt(0);
        history.Add(new Snapshot(Text, Caret, Anchor));
    }

    void Restore(List<Snapshot> from, List<Snapshot> to)
    {
        if (from.Count == 0)
            return;
        SaveSnapshot(to);
        (Text, Caret, Anchor) = from[^1];
        from.RemoveAt(from.Count - 1);
        typing = false;
        EndComposing();
        Changed?.Invoke();
    }

    /// <summary>Removes characters that aren't allowed.</summary>
    string Accept(string text, int maxCount)
    {
        var accepted = new StringBuilder(text.Length);
        text = text.Replace("\r\n", "\n").Replace('\r', '\n');
        for (int i = 0; i < text.Length && maxCount > 0;)
        {
            int next = TextSteps.Next(text, i);
            var character = text.AsSpan(i, next - i);
            i = next;
            if (character is "\n" ? !Multiline : char.IsControl(character[0]) || restrict?.IsMatch(character) == false)
                continue;
            accepted.Append(character);
            maxCount--;
        }
        return accepted.ToString();
    }

    static int CountCharacters(ReadOnlySpan<char> text)
    {
        int count = 0;
        while (!text.IsEmpty)
        {
            text = text[StringInfo.GetNextTextElementLength(text)..];
            count++;
        }
        return count;
    }

    readonly record struct Snapshot(string Text, int Caret, int Anchor);
}
