using SkiaSharp;

namespace Engine.Text;

/// <summary>
/// Finds fonts by family name: those packaged with the program, and those installed on the system. Skia's own search needs
/// libraries that may be missing.
/// </summary>
static class SystemFonts
{
    static readonly Dictionary<string, List<FontSource>> packaged = Search(Path.Combine(Folders.Packaged, "fonts"));

    /// <summary>Loaded in the background, because there may be hundreds of fonts and most texts don't need them.</summary>
    static readonly Task<Dictionary<string, List<FontSource>>> installed = Task.Run(() => Search(InstalledFolders()));

    public static IEnumerable<string> Names => packaged.Keys.Concat(installed.Result.Keys);

    /// <summary>
    /// Packaged families have priority. Installed ones may have additional styles, which would change how texts look.
    /// </summary>
    public static List<FontSource>? Find(string family) =>
        packaged.GetValueOrDefault(family) ?? installed.Result.GetValueOrDefault(family);

    static Dictionary<string, List<FontSource>> Search(params string[] folders)
    {
        var found = new Dictionary<string, List<FontSource>>(StringComparer.OrdinalIgnoreCase);
        var options = new EnumerationOptions { RecurseSubdirectories = true, IgnoreInaccessible = true };
        foreach (string folder in folders.Where(Directory.Exists))
        {
            foreach (string file in Directory.EnumerateFiles(folder, "*", options).Order(StringComparer.Ordinal))
                AddFile(found, file);
        }
        return found;
    }

    static void AddFile(Dictionary<string, List<FontSource>> found, string file)
    {
        string extension = Path.GetExtension(file).ToLowerInvariant();
        if (extension is not (".ttf" or ".otf" or ".ttc"))
            return;
        for (int index = 0; ; index++)
        {
            using var typeface = SKTypeface.FromFile(file, index);
            if (typeface == null)
                return;
            if (!found.TryGetValue(typeface.FamilyName, out var family))
                found[typeface.FamilyName] = family = [];
            family.Add(new FontSource(typeface, file, null, index));
            if (extension != ".ttc")
                return;
        }
    }

    static string[] InstalledFolders()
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
