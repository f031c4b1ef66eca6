using Engine;

namespace Game;

/// <summary>
/// The community panel's files, copied to a folder in which newer versions can replace them. The marker file is copied last:
/// without it, the copy is incomplete and is made again.
/// </summary>
[NotReplaceable]
public static class PanelCache
{
    /// <summary>Ends with "/".</summary>
    public static string Folder => Path.Combine(Folders.Persistent, "ZorvathSDKCache/");

    /// <summary>Copies the packaged files, unless this package was already copied.</summary>
    /// <returns>How many files were copied.</returns>
    /// <exception cref="IOException">A file can't be copied. The next start tries again.</exception>
    public static int Refresh()
    {
        string marker = Path.Combine(Folder, PanelFiles.Marker);
        string packaged = File.ReadAllText(Find(PanelFiles.Marker));
        if (File.Exists(marker) && File.ReadAllText(marker) == packaged)
            return 0;
        Log.Info("[ZorvathSDK] CopyAssets");
        if (Directory.Exists(Folder))
        {
            // Delete the marker first. Otherwise, a crash here would leave an incomplete copy that counts as complete.
            File.Delete(marker);
            Directory.Delete(Folder, recursive: true);
        }
        var listed = PanelFiles.ReadList(File.ReadAllText(Find(PanelFiles.List)));
        string[] names = [PanelFiles.List, .. listed.Select(file => file.Name), PanelFiles.Version, PanelFiles.Marker];
        foreach (string name in names)
        {
            string path = PathOf(name) ?? throw new IOException($"{name} is outside the panel's folder");
            SafeFile.Write(path, File.ReadAllBytes(Find(name)));
        }
        Log.Info($"[ZorvathSDK] Copy Files: {names.Length}");
        return names.Length;
    }

    /// <returns>The path of a file in the cache, or null if it would be outside the cache.</returns>
    public static string? PathOf(string name) => Folders.Inside(Folder, name);

    /// <summary>Finds a packaged file of the panel. Updates of the game can contain a newer version of the file.</summary>
    static string Find(string name) => InstalledFiles.Find(PanelFiles.Packaged + name);
}
