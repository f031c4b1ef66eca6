using Engine;

namespace Game;

/// <summary>Maps asset keys to bundles.</summary>
[ConfigEditor(100)]
public class DataMappingConfig : ConfigBase<ResourceItem>
{
    public readonly Dictionary<string, ResourceItem> _assetItemDic = [];

    /// <summary>The object templates of animations, by animation name.</summary>
    public readonly Dictionary<string, ResourceItem> _animItemDic = [];

    /// <summary>If several items have the same key or animation name, the first one is used.</summary>
    public void ToDic()
    {
        _assetItemDic.Clear();
        _animItemDic.Clear();
        foreach (var item in ConfigList)
        {
            string key = item.AssetRelPath;
            if (!_assetItemDic.TryAdd(key, item))
                Log.Error("资源列表包含重名的内容：" + key); // "The list of assets has this name twice"
            else if (key.EndsWith(".prefab", StringComparison.Ordinal) && key.StartsWith("anim", StringComparison.Ordinal))
                _animItemDic.TryAdd(Path.GetFileNameWithoutExtension(key), item);
        }
    }
}
