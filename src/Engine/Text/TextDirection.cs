using System.Globalization;

namespace Engine.Text;

/// <summary>
/// Determines the direction of each character in text that mixes Arabic or Hebrew with other scripts and numbers. Implements
/// the Unicode bidirectional algorithm, but without its invisible control characters, which players could abuse.
/// </summary>
static class TextDirection
{
    const string Opening = "([{";
    const string Closing = ")]}";

    /// <summary>Brackets that are nested more deeply are ignored.</summary>
    const int MaxBracketDepth = 63;

    enum Kind : byte
    {
        Neutral,
        LeftToRight,
        RightToLeft,
        Arabic,
        Number,
        ArabicNumber,

        /// <summary>Plus and minus signs.</summary>
        Sign,

        /// <summary>Percent and currency signs, which belong to an adjacent number.</summary>
        Unit,

        /// <summary>Characters such as points and commas, which belong to the numbers on both sides.</summary>
        Separator,

        /// <summary>A mark that belongs to the previous character.</summary>
        Mark,
    }

    [ThreadStatic]
    static Kind[]? scratch;

    /// <summary>Sets the level of each character. Odd levels run from right to left.</summary>
    public static void Resolve(ReadOnlySpan<char> text, Span<byte> levels)
    {
        levels[..text.Length].Clear();
        if (!HasRightToLeft(text))
            return;
        if (scratch == null || scratch.Length < text.Length)
            scratch = new Kind[text.Length * 2];
        int start = 0;
        while (start < text.Length)
        {
            int length = text[start..].IndexOf('\n');
            int end = length < 0 ? text.Length : start + length;
            ResolveParagraph(text[start..end], levels[start..end], scratch.AsSpan(0, end - start));
            start = end + 1;
        }
    }

    /// <summary>The direction of a paragraph is that of its first letter.</summary>
    public static bool StartsRightToLeft(ReadOnlySpan<char> paragraph)
    {
        if (!HasRightToLeft(paragraph))
            return false;
        foreach (char letter in paragraph)
        {
            if (letter == '\n')
                return false;
            var kind = GetKind(letter);
            if (kind is Kind.LeftToRight or Kind.RightToLeft or Kind.Arabic)
                return kind != Kind.LeftToRight;
        }
        return false;
    }

    static bool HasRightToLeft(ReadOnlySpan<char> text)
    {
        foreach (char letter in text)
        {
            if (letter is >= '\u0590' and <= '\u08FF' or >= '\uFB1D' and <= '\uFEFC')
                return true;
        }
        return false;
    }

    static void ResolveParagraph(ReadOnlySpan<char> text, Span<byte> levels, Span<Kind> kinds)
    {
        bool rightToLeft = StartsRightToLeft(text);
        var paragraphDirection = rightToLeft ? Kind.RightToLeft : Kind.LeftToRight;
        for (int i = 0; i < text.Length; i++)
            kinds[i] = GetKind(text[i]);
        JoinMarks(kinds, paragraphDirection);
        JoinNumbers(kinds);
        ResolveNumbers(kinds, paragraphDirection);
        ResolveBrackets(text, kinds, paragraphDirection);
        ResolveNeutrals(kinds, paragraphDirection);
        for (int i = 0; i < text.Length; i++)
            levels[i] = kinds[i] == Kind.RightToLeft ? (byte)1 : kinds[i] == Kind.LeftToRight && !rightToLeft ? (byte)0 : (byte)2;
    }

    /// <summary>
    /// Marks get the type of the previous character, and numbers after Arabic letters become Arabic numbers.
    /// </summary>
    static void JoinMarks(Span<Kind> kinds, Kind paragraphDirection)
    {
        var previous = paragraphDirection;
        var letter = paragraphDirection;
        foreach (ref var kind in kinds)
        {
            if (kind == Kind.Mark)
                kind = previous;
            previous = kind;
            if (kind is Kind.LeftToRight or Kind.RightToLeft or Kind.Arabic)
                letter = kind;
            else if (kind == Kind.Number && letter == Kind.Arabic)
                kind = Kind.ArabicNumber;
        }
    }

    static void JoinNumbers(Span<Kind> kinds)
    {
        for (int i = 1; i < kinds.Length - 1; i++)
        {
            bool joins = kinds[i - 1] == kinds[i + 1] && kinds[i - 1] switch
            {
                Kind.Number => kinds[i] is Kind.Separator or Kind.Sign,
                Kind.ArabicNumber => kinds[i] == Kind.Separator,
                _ => false,
            };
            if (joins)
                kinds[i] = kinds[i - 1];
        }
        for (int i = 1; i < kinds.Length; i++)
        {
            if (kinds[i] == Kind.Unit && kinds[i - 1] == Kind.Number)
                kinds[i] = Kind.Number;
        }
        for (int i = kinds.Length - 2; i >= 0; i--)
        {
            if (kinds[i] == Kind.Unit && kinds[i + 1] == Kind.Number)
                kinds[i] = Kind.Number;
        }
    }

    /// <summary>
    /// Numbers after left-to-right letters become part of that text. Signs without a number become neutral.
    /// </summary>
    static void ResolveNumbers(Span<Kind> kinds, Kind paragraphDirection)
    {
        var letter = paragraphDirection;
        foreach (ref var kind in kinds)
        {
            if (kind == Kind.Arabic)
                kind = Kind.RightToLeft;
            else if (kind is Kind.Sign or Kind.Unit or Kind.Separator)
                kind = Kind.Neutral;
            else if (kind == Kind.Number && letter == Kind.LeftToRight)
                kind = Kind.LeftToRight;
            if (kind is Kind.LeftToRight or Kind.RightToLeft)
                letter = kind;
        }
    }

    /// <summary>Brackets get the direction of their content.</summary>
    static void ResolveBrackets(ReadOnlySpan<char> text, Span<Kind> kinds, Kind paragraphDirection)
    {
        Span<int> open = stackalloc int[MaxBracketDepth];
        int depth = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (Opening.Contains(text[i]) && depth < MaxBracketDepth)
                open[depth++] = i;
            int kind = Closing.IndexOf(text[i]);
            for (int partner = depth - 1; kind >= 0 && partner >= 0; partner--)
            {
                if (text[open[partner]] != Opening[kind])
                    continue;
                ResolvePair(kinds, open[partner], i, paragraphDirection);
                depth = partner;
                break;
            }
        }
    }

    static void ResolvePair(Span<Kind> kinds, int open, int close, Kind paragraphDirection)
    {
        var inner = Kind.Neutral;
        foreach (var kind in kinds[(open + 1)..close])
        {
            if (kind != Kind.Neutral && inner != paragraphDirection)
                inner = GetDirection(kind);
        }
        if (inner == Kind.Neutral)
            return;
        if (inner != paragraphDirection)
        {
            // If the content differs from the paragraph's direction, brackets only follow it if the text before them does
            // too.
            int previous = kinds[..open].LastIndexOfAnyExcept(Kind.Neutral);
            inner = previous >= 0 ? GetDirection(kinds[previous]) : paragraphDirection;
        }
        kinds[open] = kinds[close] = inner;
    }

    /// <summary>
    /// Within right-to-left text, numbers count as a part of it, although their digits run from left to right.
    /// </summary>
    static Kind GetDirection(Kind kind) => kind == Kind.LeftToRight ? Kind.LeftToRight : Kind.RightToLeft;

    /// <summary>
    /// Spaces and punctuation get the direction of their neighbours if both have the same. Otherwise, they get that of the
    /// paragraph.
    /// </summary>
    static void ResolveNeutrals(Span<Kind> kinds, Kind paragraphDirection)
    {
        var previous = paragraphDirection;
        int i = 0;
        while (i < kinds.Length)
        {
            if (kinds[i] != Kind.Neutral)
            {
                previous = GetDirection(kinds[i]);
                i++;
                continue;
            }
            int length = kinds[i..].IndexOfAnyExcept(Kind.Neutral);
            int end = length < 0 ? kinds.Length : i + length;
            var after = length < 0 ? paragraphDirection : GetDirection(kinds[end]);
            kinds[i..end].Fill(previous == after ? previous : paragraphDirection);
            i = end;
        }
    }

    static Kind GetKind(char letter)
    {
        switch (letter)
        {
            case >= '0' and <= '9' or >= '\u06F0' and <= '\u06F9':
                return Kind.Number;
            case >= '\u0660' and <= '\u0669' or '\u066B' or '\u066C':
                return Kind.ArabicNumber;
            case '+' or '-' or '\u2212':
                return Kind.Sign;
            case '#' or '%' or '\u00B0' or '\u066A' or '\u2030':
                return Kind.Unit;
            case ',' or '.' or '/' or ':' or '\u00A0' or '\u060C':
                return Kind.Separator;
        }
        var category = CharUnicodeInfo.GetUnicodeCategory(letter);
        if (category is UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark)
            return Kind.Mark;
        if (category == UnicodeCategory.CurrencySymbol)
            return Kind.Unit;
        if (letter is >= '\u0590' and < '\u0600' or >= '\u07C0' and < '\u0860' or >= '\uFB1D' and < '\uFB50')
            return Kind.RightToLeft;
        if (letter is >= '\u0600' and < '\u0900' or >= '\uFB50' and < '\uFE00' or >= '\uFE70' and <= '\uFEFC')
            return Kind.Arabic;
        return category <= UnicodeCategory.OtherLetter || category is UnicodeCategory.SpacingCombiningMark
            or UnicodeCategory.LetterNumber or UnicodeCategory.Surrogate ? Kind.LeftToRight : Kind.Neutral;
    }
}
