using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using HarfBuzzSharp;

namespace Servers;

/// <summary>How long texts are, and which names players could confuse. Letters of different alphabets can look the same.</summary>
static class NameRules
{
    /// <summary>Letters that look like a Latin one.</summary>
    static readonly Dictionary<char, char> lookalikes = new[]
    {
        ("I|1ı0’‘", "lllio''"), // Latin letters that look like each other.
        ("АВЕЅІЈКМНОРСТУҮХӀаеѕіјкорсуүхһӏԁԛԝ", "ABESlJKMHOPCTYYXlaesijkopcyyxhldqw"),
        ("ΑΒΕΖΗΙΚΜΝΟΡΤΥΧαγικνορυϲϳ", "ABEZHlKMNOPTYXayikvopucj"),
        ("օոսհցյզ", "onuhgjq"),
        ("ᎪᏴᏟᎠᎬᏀᎻᎫᏦᏞᎷᏢᏚᎢᏙᎳᏃ", "ABCDEGHJKLMPSTVWZ"),
    }.SelectMany(static row => row.Item1.Zip(row.Item2)).ToDictionary();

    /// <summary>
    /// Invisible characters, which copied names can contain. After a symbol, a variation selector is valid, because it selects an emoji.
    /// </summary>
    static readonly Regex invisible = new(@"[\p{Cf}\u034F\u180B-\u180F]|\uDB40[\uDC00-\uDFFF]|(?<![\p{S}\p{Cs}])[\uFE00-\uFE0F]");

    /// <summary>An emoji counts as one letter, but can consist of many characters.</summary>
    const int MaxParts = 4;

    /// <summary>In characters. Longer texts can't be names, and would take too long to process.</summary>
    const int MaxNameLength = 256;

    enum Alphabet
    {
        /// <summary>Symbols, digits and East Asian letters, which are used beside Latin ones and don't look like them.</summary>
        Any,

        Latin,
        Greek,
        Cyrillic,
        Other,

        /// <summary>Letters as symbols or with separate accents, which imitate those of other alphabets.</summary>
        Drawn,
    }

    /// <summary>Whether a text is short enough, counted in letters as players see them.</summary>
    public static bool FitsLength(string text, int maxLength) =>
        text.Length <= maxLength || (text.Length <= maxLength * MaxParts && new StringInfo(text).LengthInTextElements <= maxLength);

    /// <summary>The form in which a name is saved, whatever keyboard has written it.</summary>
    public static string Tidy(string name) => Compose((name.Length > MaxNameLength ? name : invisible.Replace(name, "")).Trim());

    /// <summary>Whether a name mixes letters of several alphabets.</summary>
    public static bool IsMixed(string name)
    {
        var all = name.EnumerateRunes().Select(AlphabetOf).Where(alphabet => alphabet != Alphabet.Any).Distinct().ToArray();
        return all.Length > 1 || all is [Alphabet.Drawn];
    }

    /// <summary>Replaces letters that look alike by the same one. Names that look the same have the same result.</summary>
    public static string Plain(string name)
    {
        string plain = string.Concat(Tidy(name).Where(static letter => letter is < '\uFE00' or > '\uFE0F').Select(Narrow)
            .Select(static letter => lookalikes.GetValueOrDefault(letter, letter)));
        return string.Join(' ', plain.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)).Replace("rn", "m").Replace("vv", "w");
    }

    /// <summary>
    /// Combines letters with separate accents into one character. .NET could do so only with system files that some machines don't have.
    /// </summary>
    public static string Compose(string text)
    {
        if (text.Length > MaxNameLength || text.All(char.IsAscii))
            return text;
        var unicode = UnicodeFunctions.Default;
        var parts = new List<uint>();
        foreach (var letter in text.EnumerateRunes())
            Decompose((uint)letter.Value);

        var letters = new List<uint>();
        int baseIndex = -1;
        foreach (uint part in parts)
        {
            bool isNext = baseIndex >= 0 && (letters.Count - 1 == baseIndex || CombiningClass(letters[^1]) < CombiningClass(part));
            if (isNext && unicode.TryCompose(letters[baseIndex], part, out uint composed))
            {
                letters[baseIndex] = composed;
                continue;
            }
            if (CombiningClass(part) == 0)
                baseIndex = letters.Count;
            letters.Add(part);
        }
        return string.Concat(letters.Select(static letter => new Rune(letter)));

        // Accents can be in any order.
        void Decompose(uint letter)
        {
            if (unicode.TryDecompose(letter, out uint first, out uint accent))
            {
                Decompose(first);
                if (accent != 0)
                    Decompose(accent);
                return;
            }
            int at = parts.Count;
            while (CombiningClass(letter) > 0 && at > 0 && CombiningClass(parts[at - 1]) > CombiningClass(letter))
                at--;
            parts.Insert(at, letter);
        }

        int CombiningClass(uint letter) => (int)unicode.GetCombiningClass(letter);
    }

    /// <summary>Beside Chinese letters, Latin ones are often written in full width.</summary>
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
