namespace Game;

public static partial class GFile
{
    /// <summary>The path without its last <paramref name="lv"/> parts, with a "/" at the end.</summary>
    public static string GetDirectoryByLastIndex(string directory, int lv)
    {
        string[] parts = RemoveLastSlash(directory).Split('/');
        string result = string.Concat(parts.Take(parts.Length - lv).Select(static part => part + "/"));
        GLogManager.Instance.Log("[MoveFile] targetPath: " + result);
        return result;
    }

    public static string RemoveLastSlash(string path) => path.EndsWith('/') ? path[..^1] : path;

    /// <summary>The name of the folder that holds the last entry.</summary>
    public static string GetDirctoryName(string path)
    {
        string[] parts = RemoveLastSlash(path).Split('/');
        return parts.Length >= 3 ? parts[^2] : "";
    }

    /// <summary>False for files that come with assets but are none.</summary>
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

    /// <summary>The part of a path behind the folder named by the key.</summary>
    public static string GetPath(string key, string path, bool needKey, bool needSuffix)
    {
        int found = path.IndexOf(key + "/", StringComparison.Ordinal);
        string result = found < 0 ? path[Math.Min(key.Length, path.Length)..] : path[(found + key.Length + 1)..];
        if (needKey)
            result = key + "/" + result;
        return needSuffix || !result.Contains('.') ? result : result[..result.IndexOf('.')];
    }

    public static string GetAssetPath(string path) => GetPath("Assets", path, needKey: true, needSuffix: true);

    /// <summary>The form in which resources are loaded by name.</summary>
    public static string GetResourcesPath(string path) => GetPath("Resources", path, needKey: false, needSuffix: false);

    /// <summary>Cuts the last folder off a path that ends with "/"; other paths stay.</summary>
    public static string GetPreviousFolderPath(string path)
    {
        if (string.IsNullOrEmpty(path) || !path.EndsWith('/'))
            return path;
        int before = path.AsSpan(0, path.Length - 1).LastIndexOf('/');
        return before < 0 ? path : path[..(before + 1)];
    }
}
