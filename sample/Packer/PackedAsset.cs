using Engine.Assets;

namespace Packer;

/// <summary>An asset with its place among the bundles.</summary>
public sealed class PackedAsset(string key, AssetKind kind, byte[] bytes, SourceFile source)
{
    public string Key { get; } = key.ToLowerInvariant();

    /// <summary>The client loads it from its bundle by this name; downloaded bundles name their assets in the same way.</summary>
    public string Name => "assets/data/" + Key;

    /// <summary>
    /// Named for the first two folders of the key: "effect/1000". A window package's bundle bears its folder's name letter
    /// for letter, "UI/MainWnd", and its description lies apart, because the client unloads that at once.
    /// </summary>
    public string Bundle { get; } = key.Split('/') switch
    {
        [var ui, var root, var setting, _, ..] when Is(ui, "ui") && Is(setting, "uisetting") => Lower($"{setting}/{root}"),
        [var ui, var root, _, ..] when Is(ui, "ui") => "UI/" + root,
        [var first, var second, _, ..] => Lower($"{first}/{second}"),
        [var first, _] => Lower(first) + "/files",
        _ => "files",
    };

    public AssetKind Kind { get; } = kind;

    public byte[] Bytes { get; } = bytes;

    public SourceFile Source { get; } = source;

    static bool Is(string folder, string name) => folder.Equals(name, StringComparison.OrdinalIgnoreCase);

    static string Lower(string name) => name.ToLowerInvariant();
}
