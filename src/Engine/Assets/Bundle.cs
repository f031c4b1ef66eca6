using System.Collections.Concurrent;
using System.Text.Json;

namespace Engine.Assets;

/// <summary>
/// A bundle file in use: hands out its assets by name, each loaded once. Whoever opened it counts its users and unloads
/// it. Main thread only; the work behind the asynchronous forms runs on the pool.
/// </summary>
public sealed class Bundle
{
    /// <summary>Damaged assets that the log knows of, however often they are asked for.</summary>
    readonly ConcurrentDictionary<string, bool> complaints = new();

    /// <summary>What its reader could make nothing of, and said so.</summary>
    readonly ConcurrentDictionary<string, bool> unreadable = new();

    readonly BundleFile file;
    readonly ConcurrentDictionary<string, object> loaded = new();
    readonly Dictionary<string, Loading<object>> loading = [];
    volatile bool unloaded;

    Bundle(string path, BundleFile file)
    {
        Path = path;
        this.file = file;
        HasScenes = file.Entries.Values.Any(entry => entry.Kind == AssetKind.Scene);
    }

    public string Path { get; }

    public bool HasScenes { get; }

    /// <summary>Null, with a line in the log, when the file is missing or damaged.</summary>
    public static Bundle? Open(string path)
    {
        try
        {
            return new Bundle(path, BundleFile.Open(path));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or InvalidDataException)
        {
            Log.Error($"The bundle {path} can't be opened: {e.Message}");
            return null;
        }
    }

    /// <summary>Null, with a line in the log, when the asset is missing or damaged.</summary>
    public object? Load(string name)
    {
        if (loaded.TryGetValue(name, out var ready))
            return ready;
        return Decode(name, user: null) is { } decoded ? Finish(decoded) : null;
    }

    /// <summary>What is on its way already isn't loaded twice.</summary>
    public Loading<object> LoadAsync(string name)
    {
        if (loaded.TryGetValue(name, out var ready))
            return new Loading<object>(ready);
        if (!loading.TryGetValue(name, out var running) || running.Done)
            loading[name] = running = new(() => Decode(name, user: null), decoded => Finish((Decoded)decoded));
        return running;
    }

    /// <param name="withAssets">Also end the assets that were loaded from it, used or not.</param>
    public void Unload(bool withAssets)
    {
        unloaded = true;
        if (withAssets)
        {
            foreach (var asset in loaded.Values)
                (asset as IDisposable)?.Dispose();
        }
        loaded.Clear();
        loading.Clear();
        file.Dispose();
    }

    /// <summary>Runs on any thread.</summary>
    /// <param name="user">The asset that this one is a part of.</param>
    Decoded? Decode(string name, Decoded? user)
    {
        if (unreadable.ContainsKey(name))
            return null;
        if (!file.Entries.TryGetValue(name, out var entry))
        {
            Log.Error($"The bundle {Path} has no {name}");
            return null;
        }
        var decoded = new Decoded(name, entry.Kind, user);
        bool done = Guard(name, () =>
        {
            for (var above = user; above != null; above = above.User)
            {
                if (above.Name == name)
                    throw new InvalidDataException("it is a part of itself");
            }
            decoded.Content = AssetReader.For(entry.Kind).Decode(name, file.Read(entry), decoded.Parts);
        });
        if (done && decoded.Content == null)
            unreadable.TryAdd(name, true);
        if (decoded.Content == null)
            return null;
        foreach (string part in decoded.Parts.Names)
        {
            if (!loaded.ContainsKey(part) && Decode(part, decoded) is { } found)
                decoded.Needed.Add(found);
        }
        return decoded;
    }

    object? Finish(Decoded decoded)
    {
        // Somebody else may have loaded it, or ended the bundle, while this one was decoded.
        if (loaded.TryGetValue(decoded.Name, out var ready) || unloaded)
            return ready;
        foreach (var part in decoded.Needed)
            Finish(part);
        decoded.Parts.Loaded = name => loaded.GetValueOrDefault(name);
        Guard(decoded.Name, () =>
            loaded[decoded.Name] = AssetReader.For(decoded.Kind).Finish(decoded.Content!, decoded.Parts));
        return loaded.GetValueOrDefault(decoded.Name);
    }

    bool Guard(string name, Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ObjectDisposedException or FormatException
            or ArgumentException or AssetException or JsonException)
        {
            // Whoever unloaded the bundle meanwhile wants nothing of it any more.
            if (!unloaded && complaints.TryAdd(name, true))
                Log.Error($"{name} in the bundle {Path} can't be loaded: {e.Message}");
            return false;
        }
    }

    /// <summary>An asset between its two steps, with those of its parts that weren't loaded before.</summary>
    sealed record Decoded(string Name, AssetKind Kind, Decoded? User)
    {
        public AssetParts Parts { get; } = new(Name);

        public List<Decoded> Needed { get; } = [];

        public object? Content { get; set; }
    }
}
