namespace Game;

public static partial class GFile
{
    /// <summary>Removes the last <paramref name="lv"/> parts of a path. The result ends with "/".</summary>
    public static string GetDirectoryByLastIndex(string directory, int lv)
    {
        string[] parts = RemoveLastSlash(directory).Split('/');
        string result = string.Concat(parts.Take(parts.Length - lv).Select(static part => part + "/"));
        GLogManager.Instance.Log("[MoveFile] targetPath: " + result);
        return result;
    }

    public static string RemoveLastSlash(string path) => path.EndsWith('/') ? path[..^1] : path;

    /// <summary>Returns the name of the parent folder.</summary>
    public static string GetDirctoryName(string path)
    {
        string[] parts = RemoveLastSlash(path).Split('/');
        return parts.Length >= 3 ? parts[^2] : "";
    }

    /// <summary>Whether the file is an asset. If <paramref name="isUsingMeta"/> is true, ".meta" files aren't assets.</summary>
    public static bool FilterInvalidFiles(string path, bool isUsingMeta)
    {
        string extension = Path.GetExtension(path);
        return !extension.Contains("DS_Store") && !extension.Contains("manifest") && !(isUsingMeta && extension.Contains("meta"));
    }

    public static bool IsTexture(string path)
    {
        string extension = Path.GetExtension(path);
        return extension.Contains("png") || extension.Contains("jpg");
    }

    public static bool IsPrefab(string path) => Path.GetExtension(path).Contains("prefab");

    /// <summary>
    /// Returns the part of a path after the folder <paramref name="key"/>. Without such a folder, the path is cut by the length of the key.
    /// </summary>
    /// <param name="needKey">Whether to add the folder in front.</param>
    /// <param name="needSuffix">Whether to keep the file extension.</param>
    public static string GetPath(string key, string path, bool needKey, bool needSuffix)
    {
        int found = path.IndexOf(key + "/", StringComparison.Ordinal);
        string result = found < 0 ? path[Math.Min(key.Length, path.Length)..] : path[(found + key.Length + 1)..];
        if (needKey)
            result = key + "/" + result;
        return needSuffix || !result.Contains('.') ? result : result[..result.IndexOf('.')];
    }

    public static string GetAssetPath(string path) => GetPath("Assets", path, needKey: true, needSuffix: true);

    /// <summary>Returns the path by which a resource is loaded.</summary>
    public static string GetResourcesPath(string path) => GetPath("Resources", path, needKey: false, needSuffix: false);

    /// <summary>Removes the last folder of a path that ends with "/". Returns other paths unchanged.</summary>
    public static string GetPreviousFolderPath(string path)
    {
        if (string.IsNullOrEmpty(path) || !path.EndsWith('/'))
            return path;
        int before = path.AsSpan(0, path.Length - 1).LastIndexOf('/');
        return before < 0 ? path : path[..(before + 1)];
    }
}
