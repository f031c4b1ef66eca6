using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// All fonts by name: those registered and those of the system. What a font lacks, a letter or the whole font, comes from
/// the next one.
/// </summary>
public static class Fonts
{
    static readonly Dictionary<string, List<FontSource>> registered = new(StringComparer.OrdinalIgnoreCase);
    static readonly Dictionary<(string Name, bool Bold, bool Italic), FontFace?> faces = [];
    static readonly Dictionary<(int Letter, bool Bold, bool Italic), FontFace?> substitutes = [];
    static readonly HashSet<string> missed = [];

    /// <summary>Used by texts that name no font.</summary>
    public static string Default
    {
        get;
        set
        {
            field = value;
            Forget();
        }
    } = "DejaVu Sans";

    /// <summary>
    /// Asked in this order for letters that a text's own font lacks. For Japanese a Japanese font should come first, as it
    /// writes some characters otherwise than a Chinese one.
    /// </summary>
    public static IReadOnlyList<string> Fallbacks
    {
        get;
        set
        {
            field = value;
            Forget();
        }
    } =
    [
        // What our own packages bring comes first, so that texts look the same on most machines.
        "DejaVu Sans", "WenQuanYi Micro Hei", "Loma",
        "Noto Sans", "Segoe UI", "Helvetica Neue",
        "Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei", "PingFang SC", "Droid Sans Fallback",
        "Noto Sans CJK JP", "Yu Gothic", "Hiragino Sans",
        "Noto Sans CJK KR", "NanumGothic", "Malgun Gothic", "Apple SD Gothic Neo",
        "Noto Sans Thai", "Garuda", "Leelawadee UI", "Thonburi",
        "Noto Sans Arabic", "Noto Naskh Arabic", "Geeza Pro",
        "Noto Sans Hebrew", "Noto Sans Symbols", "Segoe UI Symbol", "Apple Symbols",
    ];

    /// <summary>Changes when texts may look different than before.</summary>
    internal static int Version { get; private set; }

    /// <summary>Adds a font, or a further style of it (bold, italic), under a name of the caller's choice.</summary>
    /// <returns>False, with a line in the log, when it can't be read.</returns>
    public static bool Register(string name, string file)
    {
        using var typeface = File.Exists(file) ? SKTypeface.FromFile(file) : null;
        return Register(name, typeface, file, null);
    }

    /// <inheritdoc cref="Register(string, string)"/>
    public static bool Register(string name, byte[] bytes)
    {
        using var data = SKData.CreateCopy(bytes);
        using var typeface = SKTypeface.FromData(data);
        return Register(name, typeface, null, bytes);
    }

    /// <summary>Gives a name to the first of these fonts that this machine has.</summary>
    public static void RegisterSystemFont(string name, params ReadOnlySpan<string> families)
    {
        foreach (string family in families)
        {
            if (SystemFonts.Find(family) is not { } sources)
                continue;
            registered[name] = [.. sources];
            Forget();
            return;
        }
    }

    public static void Unregister(string name)
    {
        if (registered.Remove(name))
            Forget();
    }

    /// <summary>The font of that name in the nearest style there is, or the next one that can be had.</summary>
    internal static FontFace Find(string? name, bool bold, bool italic)
    {
        name ??= Default;
        if (faces.TryGetValue((name, bold, italic), out var face) && face != null)
            return face;
        face = Open(name, bold, italic);
        if (face == null)
        {
            face = OpenAny(bold, italic);
            if (face == FontFace.Empty)
                ReportNoFonts();
            else if (missed.Add(name))
                Log.Warning($"There is no font \"{name}\" that can be read; another one stands in");
        }
        return faces[(name, bold, italic)] = face;
    }

    /// <summary>The font of coloured pictures, if it has the letter.</summary>
    internal static FontFace? FindPicture(int letter) =>
        Open("Noto Color Emoji", false, false) is { } face && face.Has(letter) ? face : null;

    /// <summary>A fallback font that has the letter, or null.</summary>
    internal static FontFace? FindFor(int letter, bool bold, bool italic)
    {
        if (substitutes.TryGetValue((letter, bold, italic), out var face))
            return face;
        foreach (string name in Fallbacks)
        {
            face = Open(name, bold, italic);
            if (face?.Has(letter) == true)
                return substitutes[(letter, bold, italic)] = face;
        }
        return substitutes[(letter, bold, italic)] = null;
    }

    static bool Register(string name, SKTypeface? typeface, string? file, byte[]? bytes)
    {
        if (typeface == null)
        {
            Log.Error($"The font \"{name}\" is missing or damaged");
            return false;
        }
        if (!registered.TryGetValue(name, out var sources))
            registered[name] = sources = [];
        sources.Add(new FontSource(typeface, file, bytes));
        Forget();
        return true;
    }

    static FontFace OpenAny(bool bold, bool italic)
    {
        foreach (string name in Fallbacks.Prepend(Default).Concat(SystemFonts.Names))
        {
            if (Open(name, bold, italic) is { } face)
                return face;
        }
        return FontFace.Empty;
    }

    static void ReportNoFonts()
    {
        if (missed.Add(""))
            Log.Error("No text can be seen, as there is no font at all. On Debian and its kin the package fonts-dejavu-core has one");
    }

    static FontFace? Open(string name, bool bold, bool italic)
    {
        if (faces.TryGetValue((name, bold, italic), out var face))
            return face;
        if ((registered.GetValueOrDefault(name) ?? SystemFonts.Find(name)) is { } sources)
        {
            foreach (var source in sources.OrderBy(source => source.Distance(bold, italic)))
            {
                face = source.Open(bold, italic);
                if (face != null)
                    break;
            }
        }
        return faces[(name, bold, italic)] = face;
    }

    static void Forget()
    {
        faces.Clear();
        substitutes.Clear();
        Version++;
    }
}
