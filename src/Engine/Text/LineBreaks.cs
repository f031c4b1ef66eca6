using System.Buffers;
using System.Globalization;

namespace Engine.Text;

/// <summary>
/// Finds positions where a line can be wrapped: after spaces and hyphens, between most Chinese and Japanese characters, and
/// between Thai words.
/// </summary>
static class LineBreaks
{
    const char Picture = '\uFFFC';

    /// <summary>Characters that must not start a line.</summary>
    static readonly SearchValues<char> closing = SearchValues.Create(
        "!%),.:;?]}\u00B0\u2019\u201D\u2026\u3001\u3002\u3005\u3009\u300B\u300D\u300F\u3011\u3015\u301F"
        + "\uFF01\uFF05\uFF09\uFF0C\uFF0E\uFF1A\uFF1B\uFF1F\uFF3D\uFF5D\uFF5E\u30FC\u30FB\uFF61\uFF63\uFF64"
        + "\u3041\u3043\u3045\u3047\u3049\u3063\u3083\u3085\u3087\u308E"
        + "\u30A1\u30A3\u30A5\u30A7\u30A9\u30C3\u30E3\u30E5\u30E7\u30EE");

    /// <summary>Characters that must not end a line.</summary>
    static readonly SearchValues<char> opening = SearchValues.Create(
        "([{$\u2018\u201C\u3008\u300A\u300C\u300E\u3010\u3014\u301D\uFF08\uFF3B\uFF5B\uFF62");

    /// <summary>Marks each character before which a line can be wrapped.</summary>
    public static void Find(ReadOnlySpan<char> text, Span<bool> allowed)
    {
        allowed.Clear();
        for (int i = 1; i < text.Length; i++)
        {
            if (!ThaiWords.Contains(text[i - 1]) || !ThaiWords.Contains(text[i]))
            {
                allowed[i] = CanWrapBefore(text, i);
                continue;
            }
            int start = i - 1;
            while (i < text.Length && ThaiWords.Contains(text[i]))
                i++;
            ThaiWords.Find(text[start..i], allowed[start..i]);
            i--;
        }
    }

    static bool CanWrapBefore(ReadOnlySpan<char> text, int index)
    {
        char before = text[index - 1];
        char after = text[index];

        // Lines can't be wrapped at a no-break space (00A0) or a word joiner (2060).
        if (after is ' ' or '\u00A0' or '\u2060' || before is '\u00A0' or '\u2060' || closing.Contains(after))
            return false;

        // Lines can be wrapped after a zero-width space (200B) or a Chinese space (3000).
        if (before is ' ' or '\t' or '\u200B' or '\u3000')
            return true;
        if (opening.Contains(before) || IsMark(after) || char.IsLowSurrogate(after))
            return false;
        if (before is '-' or '\u2010' or '\u2013' or '\u2014')
            return index > 1 && char.IsLetter(text[index - 2]) && !char.IsDigit(after);
        return IsIdeograph(before) || IsIdeograph(after);
    }

    static bool IsMark(char character) => CharUnicodeInfo.GetUnicodeCategory(character)
        is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark or UnicodeCategory.EnclosingMark;

    /// <summary>Excludes Korean, which has spaces between words. Surrogates stand for rare ideographs and emoji.</summary>
    static bool IsIdeograph(char character) =>
        character is >= '\u2E80' and <= '\u9FFF' or >= '\uF900' and <= '\uFAFF' or >= '\uFF01' and <= '\uFF60'
            or Picture || char.IsSurrogate(character);
}
