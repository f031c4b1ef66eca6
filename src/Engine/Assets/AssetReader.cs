namespace Engine.Assets;

/// <summary>Turns the bytes of one kind of asset into the asset, in two steps so that loading never stops a frame.</summary>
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

    /// <summary>The heavy part. Runs on any thread and touches nothing but its arguments.</summary>
    /// <param name="parts">Takes the names of other assets that it is made of.</param>
    /// <returns>Null when it is damaged and the log says so already.</returns>
    public abstract object? Decode(string name, byte[] bytes, AssetParts parts);

    /// <summary>What needs the main thread, such as the GPU and the other assets, which are ready by now.</summary>
    public virtual object Finish(object decoded, AssetParts parts) => decoded;

    sealed class DataReader : AssetReader
    {
        public override object Decode(string name, byte[] bytes, AssetParts parts) => new DataAsset(bytes);
    }
}
