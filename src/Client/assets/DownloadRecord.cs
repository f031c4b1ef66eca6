using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Engine;

namespace Game;

/// <summary>
/// Records the hashes of downloaded files. Bundles that aren't recorded, or were changed since, aren't loaded. Thread-safe.
/// </summary>
[NotReplaceable]
public static class DownloadRecord
{
    /// <summary>Recorded instead of the hash if the file doesn't match it.</summary>
    const string Damaged = "";

    static readonly Lock writeLock = new();
    static readonly ConcurrentDictionary<string, (DateTime Written, bool Matches)> checkedFiles = new();
    static ConcurrentDictionary<string, string>? digests;

    static string ListFile => Path.Combine(ResourceModuleConfig.DownloadRoot, "downloads.json");

    static ConcurrentDictionary<string, string> Digests =>
        LazyInitializer.EnsureInitialized(ref digests, static () => new(ReadList()));

    /// <summary>Records a completely downloaded file.</summary>
    /// <param name="sha256">The hash from the server, in hexadecimal digits.</param>
    public static void Add(string name, string sha256) => Add([KeyValuePair.Create(name, sha256)]);

    /// <param name="files">Names and hashes.</param>
    public static void Add(IEnumerable<KeyValuePair<string, string>> files) => Change(() =>
    {
        foreach (var (name, sha256) in files)
            Set(name, sha256.ToLowerInvariant());
    });

    public static IEnumerable<string> Names => Digests.Keys;

    public static bool Has(string name) => Digests.ContainsKey(name);

    public static bool IsEmpty => Digests.IsEmpty;

    /// <summary>Whether the file didn't match its hash.</summary>
    public static bool IsDamaged(string name) => Digests.GetValueOrDefault(name) == Damaged;

    /// <summary>Deletes all downloaded files.</summary>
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

    /// <summary>Whether a file matches its hash. The result is cached until the file changes.</summary>
    public static bool Matches(string name, string path)
    {
        var written = File.GetLastWriteTimeUtc(path);
        if (checkedFiles.TryGetValue(name, out var existing) && existing.Written == written)
            return existing.Matches;
        bool matches = Digests.TryGetValue(name, out string? digest) && Digest(path) == digest;
        if (!matches)
        {
            Log.Error($"The downloaded {name} doesn't match its hash, so it isn't used");
            if (Has(name) && !IsDamaged(name))
                Change(() => Set(name, Damaged)); // The next start downloads it again.
        }
        checkedFiles[name] = (written, matches);
        return matches;
    }

    static void Change(Action change)
    {
        lock (writeLock)
        {
            change();
            var sorted = new SortedDictionary<string, string>(Digests, StringComparer.Ordinal);
            SafeFile.Write(ListFile, Encoding.UTF8.GetBytes(Json.Write(sorted, indented: true)));
        }
    }

    static void Set(string name, string digest)
    {
        Digests[name] = digest;
        checkedFiles.TryRemove(name, out _);
    }

    /// <summary>Returns the hash of a file in lowercase hexadecimal digits.</summary>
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
            Log.Error($"The list of downloads can't be read, so none of them are used: {e.Message}");
        }
        return [];
    }
}
