using Engine;

namespace Game;

/// <summary>
/// The files of the community's panel, copied from where they are delivered to where newer ones can replace them. The marker goes
/// last, so a copy that was cut off is made again.
/// </summary>
[NotReplaceable]
public static class PanelCache
{
    /// <summary>With "/" at its end.</summary>
    public static string Folder => Path.Combine(Folders.Persistent, "ZorvathSDKCache/");

    /// <summary>Makes the cache what was delivered last, unless it is already.</summary>
    /// <returns>How many files were copied.</returns>
    /// <exception cref="IOException">One can't be copied; the next start tries again.</exception>
    public static int Refresh()
    {
        using var turn = SafeFile.TakeTurn(Path.Combine(Folders.Persistent, "ZorvathSDK.lock"), TimeSpan.FromSeconds(10));
        string marker = Path.Combine(Folder, PanelFiles.Marker);
        string delivered = File.ReadAllText(Find(PanelFiles.Marker));
        if (File.Exists(marker) && File.ReadAllText(marker) == delivered)
            return 0;
        Log.Info("[ZorvathSDK] CopyAssets");
        if (Directory.Exists(Folder))
        {
            // The first one, or what is left when this is cut off would count as whole.
            File.Delete(marker);
            Directory.Delete(Folder, recursive: true);
        }
        var listed = PanelFiles.ReadList(File.ReadAllText(Find(PanelFiles.List)));
        string[] names = [PanelFiles.List, .. listed.Select(file => file.Name), PanelFiles.Version, PanelFiles.Marker];
        foreach (string name in names)
        {
            string place = PathOf(name) ?? throw new IOException($"{name} lies outside the panel's folder");
            SafeFile.Write(place, File.ReadAllBytes(Find(name)));
        }
        Log.Info($"[ZorvathSDK] Copy Files: {names.Length}");
        return names.Length;
    }

    /// <returns>A file's place in the cache; none for a name that leads out of it.</returns>
    public static string? PathOf(string name) => Folders.Inside(Folder, name);

    /// <summary>The game's updates bring newer ones.</summary>
    static string Find(string name) => InstalledFiles.Find(PanelFiles.Packaged + name);
}
