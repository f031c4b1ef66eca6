using Engine;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>Finds files in one of the program's folders and its subfolders, by a pattern with "*" and "?".</summary>
    public static List<string> GetFiles(string folder, string pattern)
    {
        var files = new List<string>();
        if (Directory.Exists(folder) && !string.IsNullOrWhiteSpace(pattern))
            AddFiles(Path.GetFullPath(folder), pattern, files);
        return files;
    }

    static void AddFiles(string folder, string pattern, List<string> files)
    {
        if (!Folders.Contains(Path.Join(folder, pattern))) // The pattern could contain "..".
            return;
        files.AddRange(Directory.GetFiles(folder, pattern));
        foreach (string inner in Directory.GetDirectories(folder))
            AddFiles(inner, pattern, files);
    }
}
