using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// What the update has downloaded and checked, by its digest. A bundle that isn't noted here, or was changed since, is not
/// used. Any thread may ask.
/// </summary>
[NotReplaceable]
public static class DownloadRecord
{
    /// <summary>In place of a digest.</summary>
    const string Damaged = "";

    /// <summary>For another game on the same folder, which notes something, too.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(10);

    static readonly Lock writing = new();
    static readonly ConcurrentDictionary<string, (DateTime Written, bool Matches)> checkedFiles = new();
    static ConcurrentDictionary<string, string>? digests;

    static string ListFile => Path.Combine(ResourceModuleConfig.DownloadRoot, "downloads.json");

    static ConcurrentDictionary<string, string> Digests =>
        LazyInitializer.EnsureInitialized(ref digests, static () => new(ReadList()));

    /// <summary>Notes a file below the persistent folder, once it is there whole.</summary>
    /// <param name="sha256">As the server announced it, in hexadecimal digits.</param>
    public static void Note(string name, string sha256) => Note([KeyValuePair.Create(name, sha256)]);

    /// <param name="files">Their names and digests.</param>
    public static void Note(IEnumerable<KeyValuePair<string, string>> files) => Change(() =>
    {
        foreach (var (name, sha256) in files)
            Set(name, sha256.ToLowerInvariant());
    });

    public static IEnumerable<string> Names => Digests.Keys;

    public static bool Has(string name) => Digests.ContainsKey(name);

    /// <summary>Nothing was downloaded, or the list is lost.</summary>
    public static bool IsEmpty => Digests.IsEmpty;

    /// <summary>It was found to be something else than what was noted.</summary>
    public static bool IsDamaged(string name) => Digests.GetValueOrDefault(name) == Damaged;

    /// <summary>Removes all that was downloaded.</summary>
    public static void Clear() => Change(static () =>
    {
        foreach (string name in Digests.Keys)
        {
            string? file = Folders.Inside(ResourceModuleConfig.DownloadRoot, name);
            if (File.Exists(file))
                File.Delete(file);
        }
        Digests.Clear();
        checkedFiles.Clear();
    });

    /// <summary>Whether the file holds what was announced. Large files are read once, unless they change.</summary>
    public static bool Matches(string name, string path)
    {
        var written = File.GetLastWriteTimeUtc(path);
        if (checkedFiles.TryGetValue(name, out var known) && known.Written == written)
            return known.Matches;
        bool matches = IsAsNoted();
        if (!matches)
        {
            LookAgain();
            matches = IsAsNoted();
        }
        if (!matches)
        {
            Log.Error($"The downloaded {name} isn't what the update has noted; it isn't used");
            if (Has(name) && !IsDamaged(name))
                Change(() => Set(name, Damaged)); // The next start knows it, and fetches it again.
        }
        checkedFiles[name] = (written, matches);
        return matches;

        bool IsAsNoted() => Digests.TryGetValue(name, out string? digest) && Digest(path) == digest;
    }

    static void Change(Action change)
    {
        lock (writing)
        {
            using var turn = SafeFile.TakeTurn(ListFile + ".lock", patience);
            LookAgain();
            change();
            var sorted = new SortedDictionary<string, string>(Digests, StringComparer.Ordinal);
            SafeFile.Write(ListFile, Encoding.UTF8.GetBytes(Json.Write(sorted, indented: true)));
        }
    }

    /// <summary>Another game may have downloaded something meanwhile.</summary>
    static void LookAgain()
    {
        foreach (var (name, digest) in ReadList())
        {
            if (Digests.GetValueOrDefault(name) != digest)
                Set(name, digest);
        }
    }

    static void Set(string name, string digest)
    {
        Digests[name] = digest;
        checkedFiles.TryRemove(name, out _);
    }

    /// <summary>Of a file, in small hexadecimal digits.</summary>
    public static string Digest(string path)
    {
        using var file = File.OpenRead(path);
        return Convert.ToHexStringLower(SHA256.HashData(file));
    }

    static Dictionary<string, string> ReadList()
    {
        try
        {
            if (File.Exists(ListFile))
                return Json.Read<Dictionary<string, string>>(File.ReadAllText(ListFile)) ?? [];
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or JsonException)
        {
            Log.Error($"The list of downloads can't be read, so none of them is used: {e.Message}");
        }
        return [];
    }
}
