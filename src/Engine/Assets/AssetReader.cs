namespace Engine.Assets;

/// <summary>
/// Converts data into assets of a certain kind. There are two steps, so that loading doesn't block the main thread.
/// </summary>
public abstract class AssetReader
{
    static readonly Dictionary<AssetKind, AssetReader> readers = new()
    {
        [AssetKind.Data] = new DataReader(),
        [AssetKind.Picture] = new PictureReader(),
        [AssetKind.Atlas] = new AtlasReader(),
        [AssetKind.Material] = new MaterialReader(),
        [AssetKind.Template] = new TemplateReader(),
        [AssetKind.Scene] = new SceneReader(),
        [AssetKind.Shader] = new ShaderReader(),
    };

    public static AssetReader For(AssetKind kind) => readers.TryGetValue(kind, out var reader)
        ? reader
        : throw new InvalidDataException($"nothing reads assets of kind {kind}");

    /// <summary>Reads an asset from a bundle and decodes it. Can run on any thread.</summary>
    /// <param name="parts">Collects the names of other required assets.</param>
    public virtual object Read(BundleFile bundle, in BundleEntry entry, AssetParts parts) =>
        Decode(entry.Name, bundle.Read(entry), parts);

    /// <summary>Decodes the data. Can run on any thread, and must only use its arguments.</summary>
    /// <param name="parts">Collects the names of other required assets.</param>
    public abstract object Decode(string name, byte[] bytes, AssetParts parts);

    /// <summary>
    /// Completes the asset on the main thread, for example by sending it to the GPU. The required assets are already loaded.
    /// </summary>
    public virtual object Finish(object decoded, AssetParts parts) => decoded;

    sealed class DataReader : AssetReader
    {
        public override object Decode(string name, byte[] bytes, AssetParts parts) => new DataAsset(bytes);
    }
}
