namespace Game;

/// <summary>Remembers how well sets of words fit to each other: the same few are compared again and again.</summary>
[ForScripts]
public sealed class KeyCache : Singleton<KeyCache>
{
    readonly Dictionary<string, KeyCacheItem> cacheMap = [];

    public KeyCacheItem GetKeyCacheItem(TagProp tag, TagKeyProp key)
    {
        string both = $"{tag.Key}&{key.Key}";
        if (cacheMap.TryGetValue(both, out var known))
            return known;
        int same = key.TagStrLst.Count(tag.TagStrLst.Contains) + key.OnlyTagLst.Count(tag.TagStrLst.Contains);
        return cacheMap[both] = new KeyCacheItem(same, tag.TagStrLst.Count - same, key.TagStrLst.Count - same);
    }
}

/// <param name="SameCount">Wanted words that are there.</param>
/// <param name="LeftCount">Words that nobody wanted.</param>
/// <param name="KeyLeftCount">Wanted words that are missing.</param>
[ForScripts]
public sealed record KeyCacheItem(int SameCount, int LeftCount, int KeyLeftCount);
