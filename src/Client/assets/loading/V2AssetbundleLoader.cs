using Engine;
using Engine.Assets;

namespace Game;

/// <summary>
/// The game's loader. Its keys are case-insensitive, and it uses packaged bundles if the downloaded ones are missing or damaged.
/// </summary>
public class V2AssetbundleLoader : AssetbundleLoader
{
    static readonly string[] permanentBundles = ["common", "shader", "map/2000", "tile/1000", "effect/1000"];

    protected override string KeyOf(string key) => key.ToLowerInvariant();

    protected override bool StaysLoaded(string bundleName) =>
        Array.Exists(permanentBundles, word => bundleName.Contains(word, StringComparison.OrdinalIgnoreCase));

    protected override Bundle? OpenBundle(string name)
    {
        if (Folders.Inside(Folders.Packaged, name) is { } path)
            return OpenDownloaded(name) ?? Bundle.Open(path);
        Log.Error($"The mapping names a bundle outside of its folder: \"{name}\"");
        return null;
    }
}
