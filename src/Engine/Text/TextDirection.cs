using System.Globalization;

namespace Engine.Text;

/// <summary>
/// Finds which way each character runs when Arabic or Hebrew meet other scripts and numbers: the Unicode bidirectional
/// algorithm without its invisible control characters, which texts from outside could abuse.
/// </summary>
static class TextDirection
{
    const string Opening = "([{";
    const string Closing = ")]}";

    /// <summary>Deeper ones are left as they are.</summary>
    const int DeepestBracket = 63;

    enum Kind : byte
    {
        Neutral,
        Left,
        Right,
        Arabic,
        Number,
        ArabicNumber,

        /// <summary>Plus and minus.</summary>
        Sign,

        /// <summary>Per cent, currencies: belongs to a number beside it.</summary>
        Unit,

        /// <summary>Point, comma and the like: belongs to the numbers on both sides.</summary>
        Divider,

        /// <summary>Belongs to the letter before.</summary>
        Mark,
    }

    [ThreadStatic]
    static Kind[]? scratch;

    /// <summary>Gives each character its level. Odd ones run from right to left.</summary>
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

    /// <summary>A paragraph runs the way of its first letter.</summary>
    public static bool StartsRightToLeft(ReadOnlySpan<char> paragraph)
    {
        if (!HasRightToLeft(paragraph))
            return false;
        foreach (char letter in paragraph)
        {
            if (letter == '\n')
                return false;
            var kind = KindOf(letter);
            if (kind is Kind.Left or Kind.Right or Kind.Arabic)
                return kind != Kind.Left;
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
        var outside = rightToLeft ? Kind.Right : Kind.Left;
        for (int i = 0; i < text.Length; i++)
            kinds[i] = KindOf(text[i]);
        JoinMarks(kinds, outside);
        JoinNumbers(kinds);
        GiveNumbersToLetters(kinds, outside);
        PairBrackets(text, kinds, outside);
        ResolveNeutrals(kinds, outside);
        for (int i = 0; i < text.Length; i++)
            levels[i] = kinds[i] == Kind.Right ? (byte)1 : kinds[i] == Kind.Left && !rightToLeft ? (byte)0 : (byte)2;
    }

    /// <summary>Marks become as the letter before; numbers after Arabic letters become Arabic ones.</summary>
    static void JoinMarks(Span<Kind> kinds, Kind outside)
    {
        var before = outside;
        var letter = outside;
        foreach (ref var kind in kinds)
        {
            if (kind == Kind.Mark)
                kind = before;
            before = kind;
            if (kind is Kind.Left or Kind.Right or Kind.Arabic)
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
                Kind.Number => kinds[i] is Kind.Divider or Kind.Sign,
                Kind.ArabicNumber => kinds[i] == Kind.Divider,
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

    /// <summary>Numbers after left-to-right letters run with them; signs without a number are neutral.</summary>
    static void GiveNumbersToLetters(Span<Kind> kinds, Kind outside)
    {
        var letter = outside;
        foreach (ref var kind in kinds)
        {
            if (kind == Kind.Arabic)
                kind = Kind.Right;
            else if (kind is Kind.Sign or Kind.Unit or Kind.Divider)
                kind = Kind.Neutral;
            else if (kind == Kind.Number && letter == Kind.Left)
                kind = Kind.Left;
            if (kind is Kind.Left or Kind.Right)
                letter = kind;
        }
    }

    /// <summary>Both brackets of a pair run as what they hold.</summary>
    static void PairBrackets(ReadOnlySpan<char> text, Span<Kind> kinds, Kind outside)
    {
        Span<int> open = stackalloc int[DeepestBracket];
        int depth = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (Opening.Contains(text[i]) && depth < DeepestBracket)
                open[depth++] = i;
            int kind = Closing.IndexOf(text[i]);
            for (int partner = depth - 1; kind >= 0 && partner >= 0; partner--)
            {
                if (text[open[partner]] != Opening[kind])
                    continue;
                ResolvePair(kinds, open[partner], i, outside);
                depth = partner;
                break;
            }
        }
    }

    static void ResolvePair(Span<Kind> kinds, int open, int close, Kind outside)
    {
        var inner = Kind.Neutral;
        foreach (var kind in kinds[(open + 1)..close])
        {
            if (kind != Kind.Neutral && inner != outside)
                inner = WayOf(kind);
        }
        if (inner == Kind.Neutral)
            return;
        if (inner != outside)
        {
            // Foreign text in brackets takes them along only when it continues what stands before.
            int before = kinds[..open].LastIndexOfAnyExcept(Kind.Neutral);
            inner = before >= 0 ? WayOf(kinds[before]) : outside;
        }
        kinds[open] = kinds[close] = inner;
    }

    /// <summary>Numbers run to the right, but take part in right-to-left text.</summary>
    static Kind WayOf(Kind kind) => kind == Kind.Left ? Kind.Left : Kind.Right;

    /// <summary>Blanks and punctuation run as what stands on both sides, or else as the paragraph.</summary>
    static void ResolveNeutrals(Span<Kind> kinds, Kind outside)
    {
        var before = outside;
        int i = 0;
        while (i < kinds.Length)
        {
            if (kinds[i] != Kind.Neutral)
            {
                before = WayOf(kinds[i]);
                i++;
                continue;
            }
            int length = kinds[i..].IndexOfAnyExcept(Kind.Neutral);
            int end = length < 0 ? kinds.Length : i + length;
            var after = length < 0 ? outside : WayOf(kinds[end]);
            kinds[i..end].Fill(before == after ? before : outside);
            i = end;
        }
    }

    static Kind KindOf(char letter)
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
                return Kind.Divider;
        }
        var category = CharUnicodeInfo.GetUnicodeCategory(letter);
        if (category is UnicodeCategory.NonSpacingMark or UnicodeCategory.EnclosingMark)
            return Kind.Mark;
        if (category == UnicodeCategory.CurrencySymbol)
            return Kind.Unit;
        if (letter is >= '\u0590' and < '\u0600' or >= '\u07C0' and < '\u0860' or >= '\uFB1D' and < '\uFB50')
            return Kind.Right;
        if (letter is >= '\u0600' and < '\u0900' or >= '\uFB50' and < '\uFE00' or >= '\uFE70' and <= '\uFEFC')
            return Kind.Arabic;
        return category <= UnicodeCategory.OtherLetter || category is UnicodeCategory.SpacingCombiningMark
            or UnicodeCategory.LetterNumber or UnicodeCategory.Surrogate ? Kind.Left : Kind.Neutral;
    }
}
