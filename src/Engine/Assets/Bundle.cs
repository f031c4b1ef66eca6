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

    readonly BundleFile file;
    readonly ConcurrentDictionary<string, object> loaded = new();

    /// <summary>
    /// All assets that have been requested. Several others may need them at the same time, but each is only decoded once. So they stay here
    /// without their content after they have been finished.
    /// </summary>
    readonly ConcurrentDictionary<string, Lazy<Decoded?>> requested = new();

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
    public object? Load(string name) => loaded.GetValueOrDefault(name) ?? (Decode(name) ? Finish(name) : null);

    /// <summary>Returns the existing request if the asset is already being loaded.</summary>
    public Loading<object> LoadAsync(string name)
    {
        if (loaded.TryGetValue(name, out var finished))
            return new Loading<object>(finished);
        if (!loading.TryGetValue(name, out var running) || running.Done)
            loading[name] = running = new(() => Decode(name) ? name : null, _ => Finish(name));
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
        requested.Clear();
        file.Dispose();
    }

    /// <summary>Decodes an asset and all others that it needs, unless they are loaded. Can run on any thread.</summary>
    /// <param name="owners">The assets that need this one.</param>
    /// <returns>False if the asset itself is missing or damaged.</returns>
    bool Decode(string name, params string[] owners)
    {
        if (requested.GetOrAdd(name, name => new(() => DecodeAlone(name))).Value is not { } decoded)
        {
            requested.TryRemove(name, out _);
            return false;
        }
        string[] path = [.. owners, name];
        foreach (string part in decoded.Parts.Names)
        {
            if (path.Contains(part))
                TryRun(part, static () => throw new InvalidDataException("it refers to itself"));
            else if (!loaded.ContainsKey(part))
                Decode(part, path);
        }
        return true;
    }

    /// <returns>Null if the asset is missing or damaged.</returns>
    Decoded? DecodeAlone(string name)
    {
        if (!file.Entries.TryGetValue(name, out var entry))
        {
            Log.Error($"The bundle {Path} has no {name}");
            return null;
        }
        Decoded? decoded = null;
        TryRun(name, () =>
        {
            var parts = new AssetParts(name);
            decoded = new Decoded(entry.Kind, parts) { Content = AssetReader.For(entry.Kind).Read(file, entry, parts) };
        });
        return decoded;
    }

    /// <returns>Null if the asset couldn't be decoded or finished.</returns>
    object? Finish(string name)
    {
        // Another request may have finished the asset, or the bundle may have been unloaded.
        if (unloaded || !requested.TryGetValue(name, out var request) || request.Value is not { Content: { } content } decoded)
            return loaded.GetValueOrDefault(name);
        decoded.Content = null;
        foreach (string part in decoded.Parts.Names)
            Finish(part);
        decoded.Parts.FindLoaded = name => loaded.GetValueOrDefault(name);
        TryRun(name, () => loaded[name] = AssetReader.For(decoded.Kind).Finish(content, decoded.Parts));
        return loaded.GetValueOrDefault(name);
    }

    void TryRun(string name, Action step)
    {
        try
        {
            step();
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ObjectDisposedException or FormatException
            or ArgumentException or AssetException or JsonException)
        {
            // Errors are expected if the bundle was unloaded during loading.
            if (!unloaded && reportedErrors.TryAdd(name, true))
                Log.Error($"{name} in the bundle {Path} can't be loaded: {e.Message}");
        }
    }

    sealed record Decoded(AssetKind Kind, AssetParts Parts)
    {
        /// <summary>Null once the asset is being finished. Images are too large to keep them twice.</summary>
        public object? Content { get; set; }
    }
}
