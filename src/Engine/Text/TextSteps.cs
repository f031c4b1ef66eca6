using System.Globalization;

namespace Engine.Text;

/// <summary>Steps through text by what a reader takes for one letter, and by words: never into a pair or between marks.</summary>
public static class TextSteps
{
    public static int Next(string text, int index) =>
        index >= text.Length ? text.Length : index + StringInfo.GetNextTextElementLength(text, index);

    public static int Previous(string text, int index)
    {
        if (index <= 1)
            return 0;
        // Letters can only be told apart from their start on, and a plain letter surely is one.
        int start = index - 1;
        while (start > 0 && !char.IsAscii(text[start]))
            start--;
        if (start > 0 && text[start] == '\n')
            start--;
        while (Next(text, start) is var next && next < index)
            start = next;
        return start;
    }

    /// <summary>The nearest place at or before the index that splits nothing.</summary>
    public static int Snap(string text, int index)
    {
        index = Math.Clamp(index, 0, text.Length);
        if (index == 0 || index == text.Length)
            return index;
        int previous = Previous(text, index);
        return Next(text, previous) == index ? index : previous;
    }

    /// <summary>The start of the next word.</summary>
    public static int NextWord(string text, int index)
    {
        if (index >= text.Length)
            return text.Length;
        var kind = KindOf(text[index]);
        while (index < text.Length && KindOf(text[index]) == kind)
            index = Next(text, index);
        while (index < text.Length && KindOf(text[index]) == WordKind.Blank)
            index = Next(text, index);
        return index;
    }

    /// <summary>The start of this word, or of the one before when the index is at a start.</summary>
    public static int PreviousWord(string text, int index)
    {
        while (index > 0 && KindOf(text[index - 1]) == WordKind.Blank)
            index = Previous(text, index);
        return index == 0 ? 0 : WordStart(text, index);
    }

    /// <summary>The word at an index, as a double click selects it.</summary>
    public static (int Start, int End) WordAt(string text, int index)
    {
        if (text.Length == 0)
            return (0, 0);
        index = Math.Min(index, text.Length - 1);
        var kind = KindOf(text[index]);
        int end = index;
        while (end < text.Length && KindOf(text[end]) == kind)
            end = Next(text, end);
        return (WordStart(text, Next(text, index)), end);
    }

    static int WordStart(string text, int end)
    {
        var kind = KindOf(text[end - 1]);
        while (end > 0 && KindOf(text[end - 1]) == kind)
            end = Previous(text, end);
        return end;
    }

    static WordKind KindOf(char letter)
    {
        if (char.IsWhiteSpace(letter))
            return WordKind.Blank;
        return char.IsPunctuation(letter) || char.IsSymbol(letter) ? WordKind.Sign : WordKind.Word;
    }

    enum WordKind
    {
        Blank,
        Sign,
        Word,
    }
}
