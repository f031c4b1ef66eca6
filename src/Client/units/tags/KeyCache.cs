namespace Game;

/// <summary>Caches comparisons of tag sets, because the same few are compared again and again.</summary>
[ForScripts]
public sealed class KeyCache : Singleton<KeyCache>
{
    readonly Dictionary<string, KeyCacheItem> cacheMap = [];

    public KeyCacheItem GetKeyCacheItem(TagProp tag, TagKeyProp key)
    {
        string both = $"{tag.Key}&{key.Key}";
        if (cacheMap.TryGetValue(both, out var existing))
            return existing;
        int same = key.TagStrLst.Count(tag.TagStrLst.Contains) + key.OnlyTagLst.Count(tag.TagStrLst.Contains);
        return cacheMap[both] = new KeyCacheItem(same, tag.TagStrLst.Count - same, key.TagStrLst.Count - same);
    }
}

/// <param name="SameCount">Requested tags that the set contains.</param>
/// <param name="LeftCount">Tags that weren't requested.</param>
/// <param name="KeyLeftCount">Requested tags that are missing.</param>
[ForScripts]
public sealed record KeyCacheItem(int SameCount, int LeftCount, int KeyLeftCount);
