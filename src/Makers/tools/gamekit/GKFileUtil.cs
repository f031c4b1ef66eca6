namespace Game;

/// <summary>Helpers for files, and for paths with slashes.</summary>
public static class GKFileUtil
{
    const string Assets = "Assets";

    /// <returns>Whether the file existed.</returns>
    public static bool DeleteFile(string path) => GFile.DeleteFile(path);

    public static string RemoveLastSlash(string path) => path.EndsWith('/') ? path[..^1] : path;

    /// <summary>Returns the part of a path after a folder.</summary>
    /// <param name="key">The name of the folder. The path must contain it.</param>
    /// <param name="needKey">Whether to include the folder itself.</param>
    /// <param name="needSuffix">Whether to include everything from the first full stop.</param>
    public static string GetPath(string key, string path, bool needKey, bool needSuffix)
    {
        string found = path[(path.IndexOf(key + "/", StringComparison.Ordinal) + key.Length + 1)..];
        if (needKey)
            found = $"{key}/{found}";
        return needSuffix ? found : found.Split('.')[0];
    }

    /// <summary>Returns the part of a path that begins with the folder "Assets".</summary>
    public static string GetAssetPath(string path) => GetPath(Assets, path, needKey: true, needSuffix: true);

    /// <summary>Returns the path of the folder that contains a file or folder.</summary>
    public static string GetPreviousFolderPath(string path)
    {
        string own = RemoveLastSlash(path);
        return own.LastIndexOf('/') is var slash and >= 0 ? own[..slash] : own;
    }
}
