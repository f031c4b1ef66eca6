using System.Security.Cryptography;
using Engine;

namespace Game;

/// <summary>
/// The files of the community's panel. They come with the game and are copied to a cache, where newer ones can replace them. The
/// marker goes last, so a copy that was cut off is made again.
/// </summary>
[NotReplaceable]
public static class PanelFiles
{
    /// <summary>Names all others but the two below, as <see cref="ReadList"/> reads them.</summary>
    public const string List = "files.txt";

    public const string Version = "version.txt";

    /// <summary>Differs with each package.</summary>
    public const string Marker = "uniq.txt";

    /// <summary>Where they are delivered.</summary>
    public const string Packaged = "ZorvathSDKRes/";

    /// <summary>With "/" at its end.</summary>
    public static string Cache => Path.Combine(Folders.Persistent, "ZorvathSDKCache/");

    /// <summary>Makes the cache what was delivered last, unless it is already.</summary>
    /// <returns>How many files were copied.</returns>
    /// <exception cref="IOException">One can't be copied; the next start tries again.</exception>
    public static int Refresh()
    {
        using var turn = TakeTurn();
        string marker = Path.Combine(Cache, Marker);
        string delivered = File.ReadAllText(Find(Marker));
        if (File.Exists(marker) && File.ReadAllText(marker) == delivered)
            return 0;
        Log.Info("[ZorvathSDK] CopyAssets");
        if (Directory.Exists(Cache))
        {
            // The first one, or what is left when this is cut off would count as whole.
            File.Delete(marker);
            Directory.Delete(Cache, recursive: true);
        }
        string[] names = [List, .. ReadList(File.ReadAllText(Find(List))).Select(file => file.Name), Version, Marker];
        foreach (string name in names)
        {
            string place = PathOf(name) ?? throw new IOException($"{name} lies outside the panel's folder");
            SafeFile.Write(place, File.ReadAllBytes(Find(name)));
        }
        Log.Info($"[ZorvathSDK] Copy Files: {names.Length}");
        return names.Length;
    }

    /// <returns>A file's place in the cache; none for a name that leads out of it.</returns>
    public static string? PathOf(string name) => Folders.Inside(Cache, name);

    /// <summary>Each line has a name, a tab and an MD5 digest; others say nothing.</summary>
    public static IEnumerable<(string Name, string Digest)> ReadList(string text)
    {
        foreach (string line in text.Split('\n', StringSplitOptions.TrimEntries))
        {
            if (line.Split('\t') is [var name, var digest])
                yield return (name, digest);
        }
    }

    public static string WriteList(IEnumerable<(string Name, string Digest)> files) =>
        string.Concat(files.Select(file => $"{file.Name}\t{file.Digest}\n"));

    public static string DigestOf(ReadOnlySpan<byte> content) => Convert.ToHexStringLower(MD5.HashData(content));

    /// <summary>The game's updates bring newer ones.</summary>
    static string Find(string name) => InstalledFiles.Find(Packaged + name);

    /// <summary>Two games can be started at once on the same folder.</summary>
    static FileStream TakeTurn()
    {
        const int Tries = 100;
        string file = Path.Combine(Folders.Persistent, "ZorvathSDK.lock");
        Directory.CreateDirectory(Folders.Persistent);
        for (int tries = 1; ; tries++)
        {
            try
            {
                return new FileStream(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
            }
            catch (IOException) when (tries < Tries)
            {
                Thread.Sleep(100);
            }
        }
    }
}
