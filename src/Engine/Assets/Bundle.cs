namespace Engine.Assets;

/// <summary>
/// A bundle file in use: hands out its assets by name, each loaded once. Whoever opened it counts its users and unloads
/// it. Main thread only; the work behind the asynchronous forms runs on the pool.
/// </summary>
public sealed class Bundle
{
    readonly BundleFile file;
    readonly Dictionary<string, object> loaded = [];

    Bundle(string path, BundleFile file)
    {
        Path = path;
        this.file = file;
        HasScenes = file.Entries.Values.Any(entry => entry.Kind == AssetKind.Scene);
    }

    public string Path { get; }

    public bool HasScenes { get; }

    public IEnumerable<string> Names => file.Entries.Keys;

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

    public static Loading<Bundle> OpenAsync(string path) => new(() => Open(path), bundle => bundle);

    /// <summary>Null, with a line in the log, when the asset is missing or damaged.</summary>
    public object? Load(string name)
    {
        if (loaded.TryGetValue(name, out var ready))
            return ready;
        return Decode(name) is { } decoded ? Finish(name, decoded) : null;
    }

    public Loading<object> LoadAsync(string name) => loaded.TryGetValue(name, out var ready)
        ? new Loading<object>(ready)
        : new Loading<object>(() => Decode(name), decoded => Finish(name, decoded));

    /// <param name="withAssets">Also end the assets that were loaded from it, used or not.</param>
    public void Unload(bool withAssets)
    {
        if (withAssets)
        {
            foreach (var asset in loaded.Values)
                (asset as IDisposable)?.Dispose();
        }
        loaded.Clear();
        file.Dispose();
    }

    object? Decode(string name)
    {
        if (!file.Entries.TryGetValue(name, out var entry))
        {
            Log.Error($"The bundle {Path} has no {name}");
            return null;
        }
        return Guard(name, () => AssetReader.For(entry.Kind).Decode(name, file.Read(entry)));
    }

    object? Finish(string name, object decoded)
    {
        // Somebody else may have loaded it while this one was decoded.
        if (loaded.TryGetValue(name, out var ready))
            return ready;
        var asset = Guard(name, () => AssetReader.For(file.Entries[name].Kind).Finish(name, decoded, this));
        if (asset != null)
            loaded[name] = asset;
        return asset;
    }

    object? Guard(string name, Func<object> step)
    {
        try
        {
            return step();
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ObjectDisposedException or FormatException
            or System.Text.Json.JsonException)
        {
            Log.Error($"{name} in the bundle {Path} can't be loaded: {e.Message}");
            return null;
        }
    }
}
