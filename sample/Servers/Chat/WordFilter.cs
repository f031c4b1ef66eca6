using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Servers;

/// <summary>Finds and masks words that nobody wants to read. Clients may ask for the words, so that they needn't ask for each text.</summary>
static class WordFilter
{
    /// <summary>They count as letters, marks or signs, and show nothing.</summary>
    const string Blanks = "\u115F\u1160\u2800\u3164\uFFA0";

    /// <summary>Of languages that put blanks between words.</summary>
    const string Letter = "[a-zÀ-ɏ]";

    /// <summary>Between two words that are written as one, as in "HolyShit".</summary>
    const string Joint = @"(?-i:(?<=\p{Ll})(?=\p{Lu}))";

    static readonly Words all = Json.Table<Words>("words");

    /// <summary>
    /// Signs between the letters don't hide a word, unless it would begin within another: who says "a fish.It is big" means no harm. Nor
    /// does who says "this hit" or "who're you".
    /// </summary>
    static readonly Regex any = new(
        string.Join('|', all.Anywhere.Select(Regex.Escape)
            .Concat(all.Anywhere.Select(Spell))
            .Concat(all.Alone.Select(word => Spell(word) + $"(?:(?!{Letter})|{Joint})"))),
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant | RegexOptions.Compiled);

    /// <summary>As clients read them, which know letters by their case, and find words within others.</summary>
    public static string Data { get; } = string.Join('\n', all.Anywhere.Concat(all.Anywhere.Select(word => word.ToLowerInvariant())).Distinct());

    public static string Sum { get; } = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(Data)));

    public static bool HasOffensiveWords(string text) => any.IsMatch(text);

    /// <summary>Whether players may call something so. Blanks that count as letters would make two names look the same.</summary>
    public static bool IsValidName(string text, int longest) =>
        NameRules.FitsLength(text, longest) && !string.IsNullOrWhiteSpace(text) && !text.Any(IsBlank) && !HasOffensiveWords(text);

    public static string Mask(string text) => any.Replace(text, found => new string('*', found.Length));

    static string Spell(string word) =>
        $"(?:(?<!{Letter})|{Joint})" + string.Join(@"(?:[^\w\s'’]|_)*", word.Select(letter => Regex.Escape($"{letter}")));

    static bool IsBlank(char letter) => Blanks.Contains(letter)
        || char.GetUnicodeCategory(letter) is UnicodeCategory.Control or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator;

    /// <param name="Anywhere">No harmless word has them in it.</param>
    /// <param name="Alone">Many do, as "Ansporn", "snigger" and "Matsushita".</param>
    sealed record Words(string[] Anywhere, string[] Alone);
}
