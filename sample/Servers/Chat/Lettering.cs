using System.Globalization;
using System.Text;

namespace Servers;

/// <summary>
/// How many letters a text has, and what they look like: those of different alphabets can look the same, and nobody gets a name that others
/// would take for somebody else's.
/// </summary>
static class Lettering
{
    /// <summary>By letter or sign: the Latin one that looks like it.</summary>
    static readonly Dictionary<char, char> alike = new[]
    {
        ("I|1ı0’‘", "lllio''"), // Among the Latin ones themselves.
        ("АВЕЅІЈКМНОРСТУҮХӀаеѕіјкорсуүхһӏԁԛԝ", "ABESlJKMHOPCTYYXlaesijkopcyyxhldqw"),
        ("ΑΒΕΖΗΙΚΜΝΟΡΤΥΧαγικνορυϲϳ", "ABEZHlKMNOPTYXayikvopucj"),
        ("օոսհցյզ", "onuhgjq"),
        ("ᎪᏴᏟᎠᎬᏀᎻᎫᏦᏞᎷᏢᏚᎢᏙᎳᏃ", "ABCDEGHJKLMPSTVWZ"),
    }.SelectMany(static row => row.Item1.Zip(row.Item2)).ToDictionary();

    /// <summary>An emoji is one letter, and may take many of a computer's. Nobody writes a whole text of those that take the most.</summary>
    const int MostParts = 4;

    enum Alphabet
    {
        /// <summary>Signs, numbers, and the letters of East Asia, which stand beside Latin ones and look like none of them.</summary>
        Any,

        Latin,
        Greek,
        Cyrillic,
        Other,

        /// <summary>Letters drawn as signs, or with loose accents, which imitate those of all others.</summary>
        Drawn,
    }

    /// <summary>Whether a text has no more letters than that, as its writer and his client count them.</summary>
    public static bool Fit(string text, int most) =>
        text.Length <= most || (text.Length <= most * MostParts && new StringInfo(text).LengthInTextElements <= most);

    /// <summary>Whether a name has letters of several alphabets, between which nobody could tell.</summary>
    public static bool IsMixed(string name)
    {
        var all = name.EnumerateRunes().Select(AlphabetOf).Where(one => one != Alphabet.Any).Distinct().ToArray();
        return all.Length > 1 || all is [Alphabet.Drawn];
    }

    /// <summary>Whether somebody could take one name for the other. Capitals make no difference.</summary>
    public static bool LooksLike(string one, string other) =>
        Plain(one) == Plain(other) || Plain(one.ToLowerInvariant()) == Plain(other.ToLowerInvariant());

    static string Plain(string name)
    {
        string plain = string.Concat(name.Select(Narrow).Select(letter => alike.GetValueOrDefault(letter, letter)));
        return string.Join(' ', plain.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)).Replace("rn", "m").Replace("vv", "w");
    }

    /// <summary>Beside Chinese letters, Latin ones are often written as wide as those.</summary>
    static char Narrow(char letter) => letter is >= '！' and <= '～' ? (char)(letter - '！' + '!') : letter;

    static Alphabet AlphabetOf(Rune letter) => letter.Value switch
    {
        (>= 0x300 and < 0x370) or (>= 0x2100 and < 0x2150) or (>= 0x2460 and < 0x2500) or (>= 0x1F100 and < 0x1F1AD) => Alphabet.Drawn,
        _ when !Rune.IsLetter(letter) => Alphabet.Any,
        < 0x250 or (>= 0x1E00 and < 0x1F00) or (>= 0xFF21 and < 0xFF5B) => Alphabet.Latin,
        < 0x370 or (>= 0x1D00 and < 0x1E00) or (>= 0x2C00 and < 0x2D00) or (>= 0xA4D0 and < 0xA960) or (>= 0xAB30 and < 0xAB70)
            or (>= 0xFB00 and < 0xFB07) or (>= 0x10000 and < 0x20000) => Alphabet.Drawn,
        < 0x400 or (>= 0x1F00 and < 0x2000) => Alphabet.Greek,
        < 0x530 => Alphabet.Cyrillic,
        < 0x1100 or (>= 0x1200 and < 0x2E00) => Alphabet.Other,
        _ => Alphabet.Any,
    };
}
