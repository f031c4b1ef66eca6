using System.Collections;
using System.Text;
using Engine;
using Engine.Web;

namespace Game;

/// <summary>
/// Files of the panel's scripts. They reach nothing outside of the panel's own folder, whose path they are given; names are meant
/// to lie within it.
/// </summary>
[NotReplaceable]
public static class FileIO
{
    public static bool FileExists(string path) => File.Exists(Find(path));

    public static bool DirectoryExists(string path) => Directory.Exists(Find(path));

    public static void CreateDirectory(string path) => Directory.CreateDirectory(Demand(path));

    public static void CreateDirectoryByFilePath(string path) => Directory.CreateDirectory(Path.GetDirectoryName(Demand(path))!);

    /// <summary>With all that is in it.</summary>
    public static void DelDirectory(string path)
    {
        if (DirectoryExists(path))
            Directory.Delete(Demand(path), recursive: true);
    }

    /// <param name="endings">Those of the files to copy; none for all.</param>
    public static void CopyDirectory(string from, string to, IReadOnlyList<string>? endings = null)
    {
        var (source, target) = (Demand(from), Demand(to));

        // The copy may lie within.
        string[] files = Directory.GetFiles(source, "*", SearchOption.AllDirectories);
        foreach (string folder in (string[])[source, .. Directory.GetDirectories(source, "*", SearchOption.AllDirectories)])
            Directory.CreateDirectory(Path.Combine(target, Path.GetRelativePath(source, folder)));
        foreach (string file in files)
        {
            if (endings == null || endings.Any(ending => file.EndsWith(ending, StringComparison.Ordinal)))
                File.Copy(file, Path.Combine(target, Path.GetRelativePath(source, file)), overwrite: true);
        }
    }

    /// <summary>Copies a file that was delivered with the panel.</summary>
    /// <param name="from">Its name.</param>
    /// <param name="callback">Called in any case; without the file, there is an empty one.</param>
    public static void CopyFileFromStreamingAssets(string from, string to, Action? callback = null)
    {
        string place = Demand(to);
        SDKManager.Instance.StartRoutine(ReadDelivered(from, content =>
        {
            SafeFile.Write(place, content);
            callback?.Invoke();
        }));
    }

    /// <param name="callback">Gets an empty text when there is no such file.</param>
    public static void ReadAllTextFromStreamingAssets(string from, Action<string> callback) =>
        SDKManager.Instance.StartRoutine(ReadDelivered(from, content => callback(Encoding.UTF8.GetString(content))));

    public static string[] ReadAllLines(string path) => File.ReadAllLines(Demand(path));

    public static byte[] ReadAllBytes(string path) => File.ReadAllBytes(Demand(path));

    public static string ReadAllText(string path) => File.ReadAllText(Demand(path));

    public static void WriteAllBytes(string path, byte[] content) => SafeFile.Write(Demand(path), content);

    public static void WriteAllText(string path, string text) => WriteAllBytes(path, Encoding.UTF8.GetBytes(text));

    public static void AppendAllText(string path, string text) => File.AppendAllText(Demand(path), text);

    /// <returns>None for what lies elsewhere.</returns>
    internal static string? Find(string path)
    {
        string full = Path.GetFullPath(path, Path.GetFullPath(PanelCache.Folder));
        string name = Path.GetRelativePath(PanelCache.Folder, full);
        return name == "." ? full : PanelCache.PathOf(name);
    }

    static string Demand(string path) =>
        Find(path) ?? throw new UnauthorizedAccessException($"{path} lies outside of the panel's folder");

    static IEnumerator ReadDelivered(string name, Action<byte[]> take)
    {
        string folder = Path.Combine(Folders.Packaged, PanelFiles.Packaged);
        if (Folders.Inside(folder, name) is not { } file)
            throw new UnauthorizedAccessException($"{name} wasn't delivered with the panel");
        using var request = WebRequest.Get("file://" + file);
        yield return request;
        if (request.Error != null)
            Log.Error($"[ZorvathSDK] {name}: {request.Error}");
        take(request.Bytes);
    }
}
