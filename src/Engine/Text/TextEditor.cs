using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;

namespace Engine.Text;

/// <summary>
/// What an input field does, without any drawing: typing, caret, selection, clipboard, undo and the text that an input
/// method is still composing. Indices never fall between the parts of one letter.
/// </summary>
[ForScripts]
public sealed partial class TextEditor
{
    const int LongestHistory = 100;
    const char Hidden = '\u2022';

    readonly List<Moment> undo = [];
    readonly List<Moment> redo = [];
    Regex? restrict;
    int composingCaret;
    bool typing;

    /// <summary>The player or a script changed the text.</summary>
    public event Action? Changed;

    public string Text { get; private set; } = "";

    /// <summary>Where typing goes; one end of the selection.</summary>
    public int Caret { get; private set; }

    /// <summary>The other end of the selection.</summary>
    public int Anchor { get; private set; }

    public int SelectionStart => Math.Min(Caret, Anchor);

    public int SelectionEnd => Math.Max(Caret, Anchor);

    public bool HasSelection => Caret != Anchor;

    public string SelectedText => Text[SelectionStart..SelectionEnd];

    /// <summary>What an input method shows at the caret until the player accepts it. No part of <see cref="Text"/>.</summary>
    public string Composing { get; private set; } = "";

    public bool Multiline { get; set; }

    public bool Password { get; set; }

    /// <summary>Letters, not characters; 0 is no limit.</summary>
    public int MaxLength { get; set; }

    /// <summary>A regular expression that each letter must match; others aren't taken.</summary>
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

    /// <summary>What the field shows: with composed text, and with dots for a password.</summary>
    public string Shown
    {
        get
        {
            string shown = Composing.Length == 0 ? Text : Text.Insert(Caret, Composing);
            return Password ? new string(Hidden, CountLetters(shown)) : shown;
        }
    }

    /// <summary>The caret's index in <see cref="Shown"/>.</summary>
    public int ShownCaret => ToShown(Caret) + ComposedLength(composingCaret);

    /// <summary>The selection's start in <see cref="Shown"/>.</summary>
    public int ShownSelectionStart => ToShown(SelectionStart);

    public int ShownSelectionEnd => ToShown(SelectionEnd);

    /// <summary>Where composed text ends in <see cref="Shown"/>; it starts at the caret.</summary>
    public int ComposingEnd => ToShown(Caret) + ComposedLength(Composing.Length);

    /// <summary>Replaces everything and forgets the history, as a script does that fills the field.</summary>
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

    /// <summary>Types or pastes over the selection, as much as the field takes.</summary>
    public void Insert(string text)
    {
        EndComposing();
        int room = MaxLength == 0 ? int.MaxValue : MaxLength - CountLetters(Text) + CountLetters(SelectedText);
        text = Accept(text, room);
        if (text.Length == 0)
            return;
        bool oneLetter = TextSteps.Next(text, 0) == text.Length;
        Replace(SelectionStart, SelectionEnd, text, oneLetter && !HasSelection);
    }

    /// <summary>Shows what an input method composes; empty ends it. <see cref="Insert"/> gets the accepted text.</summary>
    /// <param name="caret">Where the input method's own caret stands in it.</param>
    public void Compose(string text, int caret)
    {
        if (text.Length > 0 && HasSelection)
            Replace(SelectionStart, SelectionEnd, "", false);
        Composing = text;
        composingCaret = TextSteps.Snap(text, caret);
    }

    /// <summary>Deletes the selection, or what stands before the caret.</summary>
    public void DeleteBack(bool word = false) =>
        Delete(word ? TextSteps.PreviousWord(Text, Caret) : TextSteps.Previous(Text, Caret), Caret);

    /// <summary>Deletes the selection, or what stands after the caret.</summary>
    public void DeleteForward(bool word = false) =>
        Delete(Caret, word ? TextSteps.NextWord(Text, Caret) : TextSteps.Next(Text, Caret));

    /// <param name="select">Keep the selection's other end.</param>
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
        MoveTo(end, true);
    }

    public void SelectAll() => Select(0, Text.Length);

    public void SelectWord(int index)
    {
        var (start, end) = TextSteps.WordAt(Text, index);
        Select(start, end);
    }

    /// <summary>Passwords are never copied.</summary>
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
        Replace(SelectionStart, SelectionEnd, "", false);
    }

    public void Paste() => Insert(ReadClipboard?.Invoke() ?? "");

    public void Undo() => Return(undo, redo);

    public void Redo() => Return(redo, undo);

    /// <summary>From an index in <see cref="Shown"/>, such as a click finds, to one in <see cref="Text"/>.</summary>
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

    int ComposedLength(int end) => Password ? CountLetters(Composing.AsSpan(0, end)) : end;

    int ToShown(int index) => Password ? CountLetters(Text.AsSpan(0, index)) : index;

    void EndComposing() => (Composing, composingCaret) = ("", 0);

    void Delete(int start, int end)
    {
        if (HasSelection)
            (start, end) = (SelectionStart, SelectionEnd);
        if (start < end)
            Replace(start, end, "", false);
    }

    /// <param name="joins">Letters typed one after the other are undone together.</param>
    void Replace(int start, int end, string with, bool joins)
    {
        if (!joins || !typing)
            Remember(undo);
        redo.Clear();
        typing = joins;
        column = null;
        Text = string.Concat(Text.AsSpan(0, start), with, Text.AsSpan(end));
        // New marks can join the letter before them.
        Caret = Anchor = TextSteps.Snap(Text, start + with.Length);
        Changed?.Invoke();
    }

    void Remember(List<Moment> history)
    {
        if (history.Count == LongestHistory)
            history.RemoveAt(0);
        history.Add(new Moment(Text, Caret, Anchor));
    }

    void Return(List<Moment> from, List<Moment> to)
    {
        if (from.Count == 0)
            return;
        Remember(to);
        (Text, Caret, Anchor) = from[^1];
        from.RemoveAt(from.Count - 1);
        typing = false;
        EndComposing();
        Changed?.Invoke();
    }

    /// <summary>Leaves out what the field doesn't take.</summary>
    string Accept(string text, int room)
    {
        var accepted = new StringBuilder(text.Length);
        text = text.Replace("\r\n", "\n").Replace('\r', '\n');
        for (int i = 0; i < text.Length && room > 0;)
        {
            int next = TextSteps.Next(text, i);
            var letter = text.AsSpan(i, next - i);
            i = next;
            if (letter is "\n" ? !Multiline : char.IsControl(letter[0]) || restrict?.IsMatch(letter) == false)
                continue;
            accepted.Append(letter);
            room--;
        }
        return accepted.ToString();
    }

    static int CountLetters(ReadOnlySpan<char> text)
    {
        int count = 0;
        while (!text.IsEmpty)
        {
            text = text[StringInfo.GetNextTextElementLength(text)..];
            count++;
        }
        return count;
    }

    readonly record struct Moment(string Text, int Caret, int Anchor);
}
