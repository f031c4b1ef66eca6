using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>The only folders in which the program reads and writes files.</summary>
public static class Folders
{
    public const string ProgramName = "Tovrin";

    /// <summary>The folder for logs, photos, caches and downloads.</summary>
    public static string Persistent { get; set; } = Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create),
        ProgramName);

    /// <summary>The folder for the preferences of the current player. By default, the same as <see cref="Persistent"/>.</summary>
    [AllowNull]
    public static string Settings { get => field ?? Persistent; set; }

    /// <summary>The folder with the program's content. Read-only.</summary>
    public static string Packaged { get; set; } = FindPackaged();

    /// <summary>Returns the full path of a file in a folder, or null if the path leads outside.</summary>
    public static string? Inside(string folder, string relative)
    {
        if (relative.Length == 0 || relative.Contains('\0') || Path.IsPathRooted(relative))
            return null;
        string full = Path.GetFullPath(Path.Combine(folder, relative.Replace('\\', '/')));
        return IsInside(folder, full) ? full : null;
    }

    /// <summary>Whether a full path is in <see cref="Persistent"/> or <see cref="Packaged"/>.</summary>
    public static bool Contains(string path)
    {
        string full = Path.GetFullPath(path);
        return IsInside(Persistent, full) || IsInside(Packaged, full);
    }

    /// <summary>Returns the folder next to the program, or the one that all builds share during development.</summary>
    static string FindPackaged()
    {
        string nextToProgram = Path.Combine(AppContext.BaseDirectory, "Content");
        return !Directory.Exists(nextToProgram) && AppContext.GetData("PackagedFolder") is string shared
            ? Path.GetFullPath(shared, AppContext.BaseDirectory)
            : nextToProgram;
    }

    static bool IsInside(string folder, string full) =>
        full.StartsWith(Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder)) + Path.DirectorySeparatorChar,
            StringComparison.Ordinal);
}
