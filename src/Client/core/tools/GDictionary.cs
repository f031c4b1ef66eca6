/*
 * Extends Dictionary so that instances can be reused through ObjectPool: recycling empties the
 * dictionary and raises the flag that InPool reports, until poolInitial lowers it again.
 */
namespace Game;

/// <summary>A pooled dictionary.</summary>
[NotReplaceable]
[ForScripts]
public sealed class GDictionary<K, V> : Dictionary<K, V>, IObjectPoolItem, IPoolStatus where K : notnull
{
    bool bDestroyed;

    bool IPoolStatus.InPool => bDestroyed;

    public static GDictionary<K, V> New() => ObjectPool<GDictionary<K, V>>.New();

    public static void Delete(GDictionary<K, V>? map) => ObjectPool<GDictionary<K, V>>.Delete(map);

    public void poolInitial() => bDestroyed = false;

    public void poolRecycle()
    {
        bDestroyed = true;
        Clear();
    }
}
