using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// Finds fonts by name: registered ones and those of the system. If a font is missing or lacks a character, a fallback is
/// used.
/// </summary>
public static class Fonts
{
    static readonly Dictionary<string, List<FontSource>> registered = new(StringComparer.OrdinalIgnoreCase);
    static readonly Dictionary<(string Name, bool Bold, bool Italic), FontFace?> faces = [];
    static readonly Dictionary<(int Character, bool Bold, bool Italic), FontFace?> fallbackFaces = [];
    static readonly HashSet<string> reported = [];

    /// <summary>The font of texts that don't specify one.</summary>
    public static string Default
    {
        get;
        set
        {
            field = value;
            ClearCache();
        }
    } = "DejaVu Sans";

    /// <summary>
    /// Fonts for characters that are missing in a text's own font, in order of priority. For Japanese, put a Japanese font
    /// first: some characters look different in Chinese fonts.
    /// </summary>
    public static IReadOnlyList<string> Fallbacks
    {
        get;
        set
        {
            field = value;
            ClearCache();
        }
    } =
    [
        // Our packaged fonts come first, so that texts look the same on most machines.
        "DejaVu Sans", "WenQuanYi Micro Hei", "Loma",
        "Noto Sans", "Segoe UI", "Helvetica Neue",
        "Noto Sans CJK SC", "Source Han Sans SC", "Microsoft YaHei", "PingFang SC", "Droid Sans Fallback",
        "Noto Sans CJK JP", "Yu Gothic", "Hiragino Sans",
        "Noto Sans CJK KR", "NanumGothic", "Malgun Gothic", "Apple SD Gothic Neo",
        "Noto Sans Thai", "Garuda", "Leelawadee UI", "Thonburi",
        "Noto Sans Arabic", "Noto Naskh Arabic", "Geeza Pro",
        "Noto Sans Hebrew", "Noto Sans Symbols", "Segoe UI Symbol", "Apple Symbols",
    ];

    /// <summary>Increased when texts may look different.</summary>
    internal static int Version { get; private set; }

    /// <summary>Finds the packaged fonts. Can be called on another thread, so that the first text doesn't have to wait.</summary>
    public static void Prepare() => RuntimeHelpers.RunClassConstructor(typeof(SystemFonts).TypeHandle);

    /// <summary>Registers a font, or another style of it, under any name.</summary>
    /// <returns>False if the font can't be read. This is also logged.</returns>
    public static bool Register(string name, string file)
    {
        using var typeface = File.Exists(file) ? SKTypeface.FromFile(file) : null;
        return Register(name, typeface, file, bytes: null);
    }

    /// <inheritdoc cref="Register(string, string)"/>
    public static bool Register(string name, byte[] bytes)
    {
        using var data = SKData.CreateCopy(bytes);
        using var typeface = SKTypeface.FromData(data);
        return Register(name, typeface, file: null, bytes);
    }

    /// <summary>Registers the first installed font of these families under the given name.</summary>
    public static void RegisterSystemFont(string name, params ReadOnlySpan<string> families)
    {
        foreach (string family in families)
        {
            if (SystemFonts.Find(family) is not { } sources)
                continue;
            registered[name] = [.. sources];
            ClearCache();
            return;
        }
    }

    public static void Unregister(string name)
    {
        if (registered.Remove(name))
            ClearCache();
    }

    /// <summary>Returns the font with the best matching style, or a fallback if it is missing.</summary>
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
            else if (reported.Add(name))
                Log.Warning($"The font \"{name}\" is missing or damaged, so another one is used");
        }
        return faces[(name, bold, italic)] = face;
    }

    /// <summary>Returns the emoji font if it has the character.</summary>
    internal static FontFace? FindEmojiFont(int character) =>
        Open("Noto Color Emoji", bold: false, italic: false) is { } face && face.Has(character) ? face : null;

    /// <summary>Returns a fallback font with the character, or null.</summary>
    internal static FontFace? FindFallback(int character, bool bold, bool italic)
    {
        if (fallbackFaces.TryGetValue((character, bold, italic), out var face))
            return face;
        foreach (string name in Fallbacks)
        {
            face = Open(name, bold, italic);
            if (face?.Has(character) == true)
                return fallbackFaces[(character, bold, italic)] = face;
        }
        return fallbackFaces[(character, bold, italic)] = null;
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
        ClearCache();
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
        if (reported.Add(""))
            Log.Error(
                "Text can't be shown because there are no fonts. On Debian-based systems, install the package fonts-dejavu-core");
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

    static void ClearCache()
    {
        faces.Clear();
        fallbackFaces.Clear();
        Version++;
    }
}
