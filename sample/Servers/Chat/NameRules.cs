using System.Globalization;
using System.Text;
using System.Text.RegularExpressions;
using HarfBuzzSharp;

namespace Servers;

/// <summary>
/// How many letters a text has, and what they look like: those of different alphabets can look the same, and nobody gets a name that others
/// would take for somebody else's.
/// </summary>
static class NameRules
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

    /// <summary>Marks that nobody sees come along with copied names. Behind a sign, one may say that it's drawn as a picture.</summary>
    static readonly Regex invisible = new(@"[\p{Cf}\u034F\u180B-\u180F]|\uDB40[\uDC00-\uDFFF]|(?<![\p{S}\p{Cs}])[\uFE00-\uFE0F]");

    /// <summary>An emoji is one letter, and may take many of a computer's. Nobody writes a whole text of those that take the most.</summary>
    const int MaxParts = 4;

    /// <summary>In a computer's letters. Nothing has a longer one, and nobody is to make a server take books apart.</summary>
    const int MaxNameLength = 256;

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
    public static bool FitsLength(string text, int most) =>
        text.Length <= most || (text.Length <= most * MaxParts && new StringInfo(text).LengthInTextElements <= most);

    /// <summary>A name as it's kept, whichever keyboard has written it.</summary>
    public static string Tidy(string name) => Compose((name.Length > MaxNameLength ? name : invisible.Replace(name, "")).Trim());

    /// <summary>Whether a name has letters of several alphabets, between which nobody could tell.</summary>
    public static bool IsMixed(string name)
    {
        var all = name.EnumerateRunes().Select(AlphabetOf).Where(one => one != Alphabet.Any).Distinct().ToArray();
        return all.Length > 1 || all is [Alphabet.Drawn];
    }

    /// <summary>A name without all by which nobody could tell it from others.</summary>
    public static string Plain(string name)
    {
        string plain = string.Concat(Tidy(name).Where(static letter => letter is < '\uFE00' or > '\uFE0F').Select(Narrow)
            .Select(static letter => alike.GetValueOrDefault(letter, letter)));
        return string.Join(' ', plain.Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries)).Replace("rn", "m").Replace("vv", "w");
    }

    /// <summary>
    /// One letter in place of a letter and its accents, which some keyboards put behind it. .NET does so only with the language files of the
    /// system, which not every machine has.
    /// </summary>
    public static string Compose(string text)
    {
        if (text.Length > MaxNameLength || text.All(char.IsAscii))
            return text;
        var known = UnicodeFunctions.Default;
        var parts = new List<uint>();
        foreach (var letter in text.EnumerateRunes())
            Decompose((uint)letter.Value);

        var letters = new List<uint>();
        int carrier = -1;
        foreach (uint part in parts)
        {
            bool isNext = carrier >= 0 && (letters.Count - 1 == carrier || Place(letters[^1]) < Place(part));
            if (isNext && known.TryCompose(letters[carrier], part, out uint whole))
            {
                letters[carrier] = whole;
                continue;
            }
            if (Place(part) == 0)
                carrier = letters.Count;
            letters.Add(part);
        }
        return string.Concat(letters.Select(static letter => new Rune(letter)));

        // Accents in different places may have been written in any order.
        void Decompose(uint letter)
        {
            if (known.TryDecompose(letter, out uint first, out uint accent))
            {
                Decompose(first);
                if (accent != 0)
                    Decompose(accent);
                return;
            }
            int at = parts.Count;
            while (Place(letter) > 0 && at > 0 && Place(parts[at - 1]) > Place(letter))
                at--;
            parts.Insert(at, letter);
        }

        int Place(uint letter) => (int)known.GetCombiningClass(letter);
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
