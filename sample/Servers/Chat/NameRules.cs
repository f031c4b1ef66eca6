using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using HarfBuzzSharp;

namespace Servers;

/// <summary>How long texts are, and which names players could confuse. Letters of different alphabets can look the same.</summary>
static class NameRules
{
    /// <summary>
    /// Invisible characters, which copied names can contain. After a symbol, a variation selector is valid, because it selects an emoji.
    /// </summary>
    static readonly Regex invisible = new(
        @"[\p{Cf}\u034F\u115F\u1160\u180B-\u180F\u2800\u3164\uFFA0]|\uDB40[\uDC00-\uDFFF]|(?<![\p{S}\p{Cs}])[\uFE00-\uFE0F]");

    static readonly Regex latin = new("[a-zA-ZÀ-ɏ]");
    static readonly Regex greekOrCyrillic = new(@"[\u0370-\u052F]");

    /// <summary>The average over the whole text. An emoji counts as one letter, but can consist of several characters.</summary>
    const int MaxCharsPerLetter = 4;

    /// <summary>In characters. Longer texts can't be names, and would take too long to process.</summary>
    const int MaxNameLength = 256;

    /// <summary>Whether a text is short enough, counted in letters as players see them.</summary>
    public static bool FitsLength(string text, int maxLength) =>
        text.Length <= maxLength
        || (text.Length <= maxLength * MaxCharsPerLetter && new StringInfo(text).LengthInTextElements <= maxLength);

    /// <summary>The form in which a name is saved, whatever keyboard has written it.</summary>
    public static string Tidy(string name) => Compose((name.Length > MaxNameLength ? name : invisible.Replace(name, "")).Trim());

    /// <summary>Whether a name mixes Latin letters with Greek or Cyrillic ones, many of which look the same.</summary>
    public static bool IsMixed(string name) => latin.IsMatch(name) && greekOrCyrillic.IsMatch(name);

    /// <summary>Whether players could confuse two names, such as "Bill" and "Bi1l". Both must be tidy.</summary>
    public static bool AreSimilar(string name, string other)
    {
        return name.Equals(other, StringComparison.OrdinalIgnoreCase) || Simplify(name) == Simplify(other);

        static string Simplify(string name) => name.Replace('I', 'l').Replace('1', 'l').Replace('|', 'l').Replace('0', 'O');
    }

    /// <summary>
    /// Combines letters with separate accents into one character. .NET could do so only with system files that some machines don't have.
    /// </summary>
    public static string Compose(string text)
    {
        if (text.Length > MaxNameLength || text.All(char.IsAscii))
            return text;
        var letters = new List<uint>();
        int baseIndex = -1;
        foreach (uint part in Decompose(text))
        {
            bool canCombine = baseIndex >= 0 && (letters.Count - 1 == baseIndex || CombiningClass(letters[^1]) < CombiningClass(part));
            if (canCombine && UnicodeFunctions.Default.TryCompose(letters[baseIndex], part, out uint composed))
            {
                letters[baseIndex] = composed;
                continue;
            }
            if (CombiningClass(part) == 0)
                baseIndex = letters.Count;
            letters.Add(part);
        }
        return string.Concat(letters.Select(static letter => new Rune(letter)));
    }

    /// <summary>A name without accents, for keyboards that don't have them.</summary>
    public static string WithoutAccents(string name) => name.Length > MaxNameLength || name.All(char.IsAscii) ? name
        : string.Concat(Decompose(name).Where(static part => CombiningClass(part) == 0).Select(static letter => new Rune(letter)));

    /// <summary>Separates all letters from their accents. Also sorts the accents of a letter, because they can be in any order.</summary>
    static List<uint> Decompose(string text)
    {
        var parts = new List<uint>();
        foreach (var letter in text.EnumerateRunes())
            Add((uint)letter.Value);
        return parts;

        void Add(uint letter)
        {
            if (UnicodeFunctions.Default.TryDecompose(letter, out uint first, out uint accent))
            {
                Add(first);
                if (accent != 0)
                    Add(accent);
                return;
            }
            int at = parts.Count;
            while (CombiningClass(letter) > 0 && at > 0 && CombiningClass(parts[at - 1]) > CombiningClass(letter))
                at--;
            parts.Insert(at, letter);
        }
    }

    static int CombiningClass(uint letter) => (int)UnicodeFunctions.Default.GetCombiningClass(letter);
}
