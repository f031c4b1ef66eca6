namespace Engine;

/// <summary>The only two places that files are read from and written to.</summary>
public static class Folders
{
    /// <summary>What the player's machine keeps between runs: preferences, caches, downloads.</summary>
    public static string Persistent { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "Tovrin");

    /// <summary>What was delivered with the program; never written to.</summary>
    public static string Packaged { get; set; } = Path.Combine(AppContext.BaseDirectory, "Content");

    /// <summary>The full path of a relative one below a folder, or null when it would lead outside.</summary>
    public static string? Inside(string folder, string relative)
    {
        if (relative.Length == 0 || relative.Contains('\0') || Path.IsPathRooted(relative))
            return null;
        string root = Path.GetFullPath(folder) + Path.DirectorySeparatorChar;
        string full = Path.GetFullPath(Path.Combine(root, relative.Replace('\\', '/')));
        return full.StartsWith(root, StringComparison.Ordinal) ? full : null;
    }
}
