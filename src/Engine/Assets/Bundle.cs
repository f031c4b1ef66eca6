using System.Collections.Concurrent;
using System.Text.Json;

namespace Engine.Assets;

/// <summary>
/// An open bundle, which loads each of its assets only once. The caller of <see cref="Open"/> has to unload it. Only use
/// it on the main thread. Asynchronous loading runs on background threads.
/// </summary>
public sealed class Bundle
{
    /// <summary>Assets whose damage has been logged, to log it only once.</summary>
    readonly ConcurrentDictionary<string, bool> reportedErrors = new();

    /// <summary>Assets that couldn't be decoded. Their readers have logged the reason.</summary>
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

    /// <summary>Returns null if the file is missing or damaged. This is also logged.</summary>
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

    /// <summary>Returns null if the asset is missing or damaged. This is also logged.</summary>
    public object? Load(string name)
    {
        if (loaded.TryGetValue(name, out var finished))
            return finished;
        return Decode(name, neededBy: null) is { } decoded ? Finish(decoded) : null;
    }

    /// <summary>Returns the existing request if the asset is already being loaded.</summary>
    public Loading<object> LoadAsync(string name)
    {
        if (loaded.TryGetValue(name, out var finished))
            return new Loading<object>(finished);
        if (!loading.TryGetValue(name, out var running) || running.Done)
            loading[name] = running = new(() => Decode(name, neededBy: null), decoded => Finish((Decoded)decoded));
        return running;
    }

    /// <param name="withAssets">Whether to dispose the assets from the bundle, even if they are in use.</param>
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

    /// <summary>Can run on any thread.</summary>
    /// <param name="neededBy">The asset that needs this one. Null if the caller has requested it.</param>
    Decoded? Decode(string name, Decoded? neededBy)
    {
        if (unreadable.ContainsKey(name))
            return null;
        if (!file.Entries.TryGetValue(name, out var entry))
        {
            Log.Error($"The bundle {Path} has no {name}");
            return null;
        }
        var decoded = new Decoded(name, entry.Kind, neededBy);
        bool succeeded = TryRun(name, () =>
        {
            for (var ancestor = neededBy; ancestor != null; ancestor = ancestor.NeededBy)
            {
                if (ancestor.Name == name)
                    throw new InvalidDataException("it refers to itself");
            }
            decoded.Content = AssetReader.For(entry.Kind).Decode(name, file.Read(entry), decoded.Parts);
        });
        if (succeeded && decoded.Content == null)
            unreadable.TryAdd(name, true);
        if (decoded.Content == null)
            return null;
        foreach (string part in decoded.Parts.Names)
        {
            if (!loaded.ContainsKey(part) && Decode(part, decoded) is { } found)
                decoded.NewParts.Add(found);
        }
        return decoded;
    }

    object? Finish(Decoded decoded)
    {
        // The asset may have been loaded by another request, or the bundle may have been unloaded.
        if (loaded.TryGetValue(decoded.Name, out var finished) || unloaded)
            return finished;
        foreach (var part in decoded.NewParts)
            Finish(part);
        decoded.Parts.FindLoaded = name => loaded.GetValueOrDefault(name);
        TryRun(decoded.Name, () =>
            loaded[decoded.Name] = AssetReader.For(decoded.Kind).Finish(decoded.Content!, decoded.Parts));
        return loaded.GetValueOrDefault(decoded.Name);
    }

    bool TryRun(string name, Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ObjectDisposedException or FormatException
            or ArgumentException or AssetException or JsonException)
        {
            // Errors are expected if the bundle was unloaded during loading.
            if (!unloaded && reportedErrors.TryAdd(name, true))
                Log.Error($"{name} in the bundle {Path} can't be loaded: {e.Message}");
            return false;
        }
    }

    /// <summary>A decoded asset that isn't finished, with the required assets that weren't loaded yet.</summary>
    sealed record Decoded(string Name, AssetKind Kind, Decoded? NeededBy)
    {
        public AssetParts Parts { get; } = new(Name);

        public List<Decoded> NewParts { get; } = [];

        public object? Content { get; set; }
    }
}
