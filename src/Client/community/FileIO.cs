using System.Collections;
using System.Text;
using Engine;
using Engine.Web;

namespace Game;

/// <summary>
/// File access for the scripts of the community panel. It is restricted to the panel's own folder. Paths can be
/// full, or relative to this folder.
/// </summary>
[NotReplaceable]
public static class FileIO
{
    public static bool FileExists(string path) => File.Exists(Resolve(path));

    public static bool DirectoryExists(string path) => Directory.Exists(Resolve(path));

    public static void CreateDirectory(string path) => Directory.CreateDirectory(RequirePath(path));

    public static void CreateDirectoryByFilePath(string path) => Directory.CreateDirectory(Path.GetDirectoryName(RequirePath(path))!);

    /// <summary>Deletes the directory with its content.</summary>
    public static void DelDirectory(string path)
    {
        if (DirectoryExists(path))
            Directory.Delete(RequirePath(path), recursive: true);
    }

    /// <param name="extensions">The extensions of the files to copy, or null for all files.</param>
    public static void CopyDirectory(string from, string to, IReadOnlyList<string>? extensions = null)
    {
        var (source, target) = (RequirePath(from), RequirePath(to));

        // List the files first, because the target can be inside the source.
        string[] files = Directory.GetFiles(source, "*", SearchOption.AllDirectories);
        foreach (string folder in (string[])[source, .. Directory.GetDirectories(source, "*", SearchOption.AllDirectories)])
            Directory.CreateDirectory(Path.Combine(target, Path.GetRelativePath(source, folder)));
        foreach (string file in files)
        {
            if (extensions == null || extensions.Any(extension => file.EndsWith(extension, StringComparison.Ordinal)))
                File.Copy(file, Path.Combine(target, Path.GetRelativePath(source, file)), overwrite: true);
        }
    }

    /// <summary>Copies a packaged file of the panel.</summary>
    /// <param name="from">The name of the packaged file.</param>
    /// <param name="callback">Also called if the file doesn't exist; an empty file is written then.</param>
    public static void CopyFileFromStreamingAssets(string from, string to, Action? callback = null)
    {
        string file = RequirePath(to);
        SDKManager.Instance.StartRoutine(ReadPackaged(from, content =>
        {
            SafeFile.Write(file, content);
            callback?.Invoke();
        }));
    }

    /// <param name="callback">Gets an empty text if the file doesn't exist.</param>
    public static void ReadAllTextFromStreamingAssets(string from, Action<string> callback) =>
        SDKManager.Instance.StartRoutine(ReadPackaged(from, content => callback(Encoding.UTF8.GetString(content))));

    public static string[] ReadAllLines(string path) => File.ReadAllLines(RequirePath(path));

    public static byte[] ReadAllBytes(string path) => File.ReadAllBytes(RequirePath(path));

    public static string ReadAllText(string path) => File.ReadAllText(RequirePath(path));

    public static void WriteAllBytes(string path, byte[] content) => SafeFile.Write(RequirePath(path), content);

    public static void WriteAllText(string path, string text) => WriteAllBytes(path, Encoding.UTF8.GetBytes(text));

    public static void AppendAllText(string path, string text) => File.AppendAllText(RequirePath(path), text);

    /// <returns>The full path, or null if it is outside the panel's folder.</returns>
    internal static string? Resolve(string path)
    {
        string full = Path.GetFullPath(path, Path.GetFullPath(PanelCache.Folder));
        string name = Path.GetRelativePath(PanelCache.Folder, full);
        return name == "." ? full : PanelCache.PathOf(name);
    }

    static string RequirePath(string path) =>
        Resolve(path) ?? throw new UnauthorizedAccessException($"{path} is outside the panel's folder");

    static IEnumerator ReadPackaged(string name, Action<byte[]> done)
    {
        string folder = Path.Combine(Folders.Packaged, PanelFiles.Packaged);
        if (Folders.Inside(folder, name) is not { } file)
            throw new UnauthorizedAccessException($"{name} isn't a packaged file of the panel");
        using var request = WebRequest.Get("file://" + file);
        yield return request;
        if (request.Error != null)
            Log.Error($"[ZorvathSDK] {name}: {request.Error}");
        done(request.Bytes);
    }
}
