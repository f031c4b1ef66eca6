namespace Game;

/// <summary>Files and paths as tools write them, with "/" between the folders.</summary>
public static class GKFileUtil
{
    const string Assets = "Assets";

    /// <returns>Whether there was such a file.</returns>
    public static bool DeleteFile(string path) => GFile.DeleteFile(path);

    public static string RemoveLastSlash(string path) => path.EndsWith('/') ? path[..^1] : path;

    /// <summary>What follows a folder in a path.</summary>
    /// <param name="key">That folder, which the path must contain.</param>
    /// <param name="needKey">Begin with the folder itself.</param>
    /// <param name="needSuffix">Keep what follows the first full stop.</param>
    public static string GetPath(string key, string path, bool needKey, bool needSuffix)
    {
        string found = path[(path.IndexOf(key + "/", StringComparison.Ordinal) + key.Length + 1)..];
        if (needKey)
            found = $"{key}/{found}";
        return needSuffix ? found : found.Split('.')[0];
    }

    /// <summary>The path as the project's resources are named.</summary>
    public static string GetAssetPath(string path) => GetPath(Assets, path, needKey: true, needSuffix: true);

    /// <summary>The folder that something lies in.</summary>
    public static string GetPreviousFolderPath(string path)
    {
        string own = RemoveLastSlash(path);
        return own.LastIndexOf('/') is var slash and >= 0 ? own[..slash] : own;
    }
}
