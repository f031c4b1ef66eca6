using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;

namespace Servers;

/// <summary>Finds and masks offensive words. Clients can download the list.</summary>
static class WordFilter
{
    /// <summary>A letter in languages that separate words with spaces.</summary>
    const string Letter = "[a-zÀ-ɏ]";

    /// <summary>Between two words that are written as one, as in "HolyShit".</summary>
    const string Joint = @"(?-i:(?<=\p{Ll})(?=\p{Lu}))";

    static readonly Words all = Json.Table<Words>("words");

    /// <summary>
    /// Finds offensive words, even with symbols between their letters. Such a spelling must not begin within another word, as in
    /// "a fish.It is big". Spaces and apostrophes don't count as symbols, because "this hit" and "who're you" are harmless.
    /// </summary>
    static readonly Regex any = new(
        string.Join('|', all.Anywhere.Select(Regex.Escape)
            .Concat(all.Anywhere.Select(Spell))
            .Concat(all.Alone.Select(word => Spell(word) + $"(?:(?!{Letter})|{Joint})"))),
        RegexOptions.IgnoreCase | RegexOptions.CultureInvariant);

    /// <summary>The list for clients, which are case-sensitive and find words within others.</summary>
    public static string Data { get; } = string.Join('\n', all.Anywhere.Concat(all.Anywhere.Select(word => word.ToLowerInvariant())).Distinct());

    /// <summary>Clients download the list again when this has changed.</summary>
    public static string DataHash { get; } = Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(Data)));

    public static bool HasOffensiveWords(string text) => any.IsMatch(text);

    public static bool IsValidName(string text, int maxLength) =>
        NameRules.FitsLength(text, maxLength) && !string.IsNullOrWhiteSpace(text) && !text.Any(IsLineBreak) && !HasOffensiveWords(text);

    public static string Mask(string text) => any.Replace(text, match => new string('*', match.Length));

    static string Spell(string word) =>
        $"(?:(?<!{Letter})|{Joint})" + string.Join(@"(?:[^\w\s'’]|_)*", word.Select(letter => Regex.Escape($"{letter}")));

    static bool IsLineBreak(char letter) =>
        char.GetUnicodeCategory(letter) is UnicodeCategory.Control or UnicodeCategory.LineSeparator or UnicodeCategory.ParagraphSeparator;

    /// <param name="Anywhere">Words that no harmless word contains.</param>
    /// <param name="Alone">Words that harmless ones contain, such as "Ansporn", "snigger" and "Matsushita".</param>
    sealed record Words(string[] Anywhere, string[] Alone);
}
