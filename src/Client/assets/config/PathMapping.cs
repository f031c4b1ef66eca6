using Engine;

namespace Game;

/// <summary>Placeholders at the beginning of paths, and what they stand for.</summary>
[NotReplaceable]
public sealed class PathMapping
{
    public Dictionary<string, string> PathCache { get; } = new() { ["{ROOT}"] = Folders.Packaged };

    public static PathMapping GetInstance() => Singletons.Get<PathMapping>();

    /// <summary>With forward slashes only.</summary>
    public static string PathCombine(string folder, string name) => Path.Combine(folder, name).Replace('\\', '/');

    public string DecodePath(string path)
    {
        DecodePath(ref path);
        return path;
    }

    /// <returns>Whether anything was replaced.</returns>
    public bool DecodePath(ref string path)
    {
        string before = path;
        foreach (var (placeholder, replacement) in PathCache)
            path = path.Replace(placeholder, replacement);
        return path != before;
    }
}
