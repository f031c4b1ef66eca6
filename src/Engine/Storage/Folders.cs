namespace Engine;

/// <summary>The only two places that files are read from and written to.</summary>
public static class Folders
{
    /// <summary>What the player's machine keeps between runs: preferences, caches, downloads.</summary>
    public static string Persistent { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create),
        "Tovrin");

    /// <summary>What was delivered with the program; never written to.</summary>
    public static string Packaged { get; set; } = FindPackaged();

    /// <summary>The full path of a relative one below a folder, or null when it would lead outside.</summary>
    public static string? Inside(string folder, string relative)
    {
        if (relative.Length == 0 || relative.Contains('\0') || Path.IsPathRooted(relative))
            return null;
        string full = Path.GetFullPath(Path.Combine(folder, relative.Replace('\\', '/')));
        return IsBelow(folder, full) ? full : null;
    }

    /// <summary>Whether a full path lies in one of the two folders.</summary>
    public static bool Contains(string path)
    {
        string full = Path.GetFullPath(path);
        return IsBelow(Persistent, full) || IsBelow(Packaged, full);
    }

    /// <summary>Beside the program, or where its build says that all builds share it.</summary>
    static string FindPackaged()
    {
        string beside = Path.Combine(AppContext.BaseDirectory, "Content");
        return !Directory.Exists(beside) && AppContext.GetData("PackagedFolder") is string shared
            ? Path.GetFullPath(shared, AppContext.BaseDirectory)
            : beside;
    }

    static bool IsBelow(string folder, string full) =>
        full.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar,
            StringComparison.Ordinal);
}
