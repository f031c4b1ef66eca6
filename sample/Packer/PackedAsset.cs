using Engine.Assets;

namespace Packer;

/// <summary>An asset with its bundle.</summary>
public sealed class PackedAsset(string key, AssetKind kind, byte[] bytes, SourceFile source)
{
    public string Key { get; } = key.ToLowerInvariant();

    /// <summary>The asset's name in its bundle. Names in downloaded bundles look the same.</summary>
    public string Name => "assets/data/" + Key;

    /// <summary>
    /// The first two folders of the key, such as "effect/1000". Bundles of UI packages keep their capital letters, as in
    /// "UI/MainWnd". The descriptions of UI packages are in separate bundles, which the client unloads immediately.
    /// </summary>
    public string Bundle { get; } = key.Split('/') switch
    {
        [var ui, var root, var setting, _, ..] when HasName(ui, "ui") && HasName(setting, "uisetting") => Lower($"{setting}/{root}"),
        [var ui, var root, _, ..] when HasName(ui, "ui") => "UI/" + root,
        [var first, var second, _, ..] => Lower($"{first}/{second}"),
        [var first, _] => Lower(first) + "/files",
        _ => "files",
    };

    public AssetKind Kind { get; } = kind;

    public byte[] Bytes { get; } = bytes;

    public SourceFile Source { get; } = source;

    static bool HasName(string folder, string name) => folder.Equals(name, StringComparison.OrdinalIgnoreCase);

    static string Lower(string name) => name.ToLowerInvariant();
}
