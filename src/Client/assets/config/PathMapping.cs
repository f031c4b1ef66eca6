/*
 * Turns paths with placeholders into real ones, using a table that callers can extend through
 * PathCache.
 */
using Engine;

namespace Game;

/// <summary>Replaces placeholders in paths.</summary>
[NotReplaceable]
public sealed class PathMapping
{
    public Dictionary<string, string> PathCache { get; } = new() { ["{ROOT}"] = Folders.Packaged };

    public static PathMapping GetInstance() => Singletons.Get<PathMapping>();

    /// <summary>Combines paths with forward slashes.</summary>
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
        // The match is case-sensitive. If the packaged folder is "/game", "{ROOT}/a.json" becomes
        // "/game/a.json"; a path without placeholders stays as it is.
        foreach (var (placeholder, replacement) in PathCache)
            path = path.Replace(placeholder, replacement);
        return path != before;
    }
}
