using System.Text;
using Engine.Assets;

namespace Packer;

/// <summary>The assets and files that a job has made.</summary>
public sealed class JobOutput
{
    readonly List<(string Name, AssetKind Kind, byte[] Bytes)> assets = [];
    readonly List<(string Name, byte[] Bytes)> files = [];

    public IReadOnlyList<(string Name, AssetKind Kind, byte[] Bytes)> Assets => assets;

    public IReadOnlyList<(string Name, byte[] Bytes)> Files => files;

    /// <param name="key">The client loads the asset by this key, for example "Effect/1000/Prefabs/Rain.prefab".</param>
    public void AddAsset(string key, AssetKind kind, byte[] bytes) => assets.Add((key, kind, bytes));

    public void AddAsset(string key, AssetKind kind, string text) => AddAsset(key, kind, Encoding.UTF8.GetBytes(text));

    /// <summary>Adds a file that the client reads by its path, outside of bundles.</summary>
    public void AddFile(string path, byte[] bytes) => files.Add((path, bytes));
}
