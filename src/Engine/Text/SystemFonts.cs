using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// The fonts that came with the program, and then those installed on this machine, by family name. Skia's own search needs
/// libraries that may be missing.
/// </summary>
static class SystemFonts
{
    static readonly Lazy<Dictionary<string, List<FontSource>>> families = new(Search);

    public static Dictionary<string, List<FontSource>> Families => families.Value;

    static Dictionary<string, List<FontSource>> Search()
    {
        var found = new Dictionary<string, List<FontSource>>(StringComparer.OrdinalIgnoreCase);
        var options = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        foreach (string folder in InstalledFolders().Prepend(Path.Combine(Folders.Packaged, "fonts")).Where(Directory.Exists))
        {
            foreach (string file in Directory.EnumerateFiles(folder, "*", options).Order(StringComparer.Ordinal))
                AddFile(found, file);
        }
        return found;
    }

    static void AddFile(Dictionary<string, List<FontSource>> found, string file)
    {
        string kind = Path.GetExtension(file).ToLowerInvariant();
        if (kind is not (".ttf" or ".otf" or ".ttc"))
            return;
        for (int index = 0; ; index++)
        {
            using var typeface = SKTypeface.FromFile(file, index);
            if (typeface == null)
                return;
            if (!found.TryGetValue(typeface.FamilyName, out var family))
                found[typeface.FamilyName] = family = [];
            family.Add(new FontSource(typeface, file, null, index));
            if (kind != ".ttc")
                return;
        }
    }

    static IEnumerable<string> InstalledFolders()
    {
        string home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        if (OperatingSystem.IsWindows())
            return [Environment.GetFolderPath(Environment.SpecialFolder.Fonts)];
        if (OperatingSystem.IsMacOS())
            return ["/System/Library/Fonts", "/Library/Fonts", Path.Combine(home, "Library/Fonts")];
        return
        [
            "/usr/share/fonts", "/usr/local/share/fonts",
            Path.Combine(home, ".local/share/fonts"), Path.Combine(home, ".fonts"),
        ];
    }
}
