using System.Globalization;

namespace Engine.Text;

/// <summary>
/// Moves through text by visible characters and words. Never splits surrogate pairs or combined characters.
/// </summary>
public static class TextSteps
{
    public static int Next(string text, int index) =>
        index >= text.Length ? text.Length : index + StringInfo.GetNextTextElementLength(text, index);

    public static int Previous(string text, int index)
    {
        if (index <= 1)
            return 0;
        // Combined characters can only be recognized from their start. ASCII characters are always a start.
        int start = index - 1;
        while (start > 0 && !char.IsAscii(text[start]))
            start--;
        // The line break "\r\n" counts as one character.
        if (start > 0 && text[start] == '\n')
            start--;
        while (Next(text, start) is var next && next < index)
            start = next;
        return start;
    }

    /// <summary>Returns the nearest index at or before the given one that doesn't split a character.</summary>
    public static int Snap(string text, int index)
    {
        index = Math.Clamp(index, 0, text.Length);
        if (index == 0 || index == text.Length)
            return index;
        int previous = Previous(text, index);
        return Next(text, previous) == index ? index : previous;
    }

    /// <summary>Returns the start of the next word.</summary>
    public static int NextWord(string text, int index)
    {
        if (index >= text.Length)
            return text.Length;
        var kind = GetKind(text[index]);
        while (index < text.Length && GetKind(text[index]) == kind)
            index = Next(text, index);
        while (index < text.Length && GetKind(text[index]) == WordKind.Blank)
            index = Next(text, index);
        return index;
    }

    /// <summary>Returns the start of the current word, or of the previous one if the index is already at a start.</summary>
    public static int PreviousWord(string text, int index)
    {
        while (index > 0 && GetKind(text[index - 1]) == WordKind.Blank)
            index = Previous(text, index);
        return index == 0 ? 0 : WordStart(text, index);
    }

    /// <summary>Returns the word at an index, for example to select it after a double-click.</summary>
    public static (int Start, int End) WordAt(string text, int index)
    {
        if (text.Length == 0)
            return (0, 0);
        index = Math.Min(index, text.Length - 1);
        var kind = GetKind(text[index]);
        int end = index;
        while (end < text.Length && GetKind(text[end]) == kind)
            end = Next(text, end);
        return (WordStart(text, Next(text, index)), end);
    }

    static int WordStart(string text, int end)
    {
        var kind = GetKind(text[end - 1]);
        while (end > 0 && GetKind(text[end - 1]) == kind)
            end = Previous(text, end);
        return end;
    }

    static WordKind GetKind(char character)
    {
        if (char.IsWhiteSpace(character))
            return WordKind.Blank;
        return char.IsPunctuation(character) || char.IsSymbol(character) ? WordKind.Sign : WordKind.Word;
    }

    enum WordKind
    {
        Blank,
        Sign,
        Word,
    }
}
