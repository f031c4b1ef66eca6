namespace Engine.Assets;

/// <summary>Turns the bytes of one kind of asset into the asset, in two steps so that loading never stops a frame.</summary>
public abstract class AssetReader
{
    static readonly Dictionary<AssetKind, AssetReader> readers = new()
    {
        [AssetKind.Data] = new DataReader(),
    };

    public static AssetReader For(AssetKind kind) => readers.TryGetValue(kind, out var reader)
        ? reader
        : throw new InvalidDataException($"nothing reads assets of kind {kind}");

    /// <summary>The heavy part. Runs on any thread and touches nothing but its arguments.</summary>
    public abstract object Decode(string name, byte[] bytes);

    /// <summary>What needs the main thread, such as the GPU and other assets of the bundle.</summary>
    public virtual object Finish(string name, object decoded, Bundle bundle) => decoded;

    sealed class DataReader : AssetReader
    {
        public override object Decode(string name, byte[] bytes) => new DataAsset(bytes);
    }
}
