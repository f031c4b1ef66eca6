/*
 * Makes List reusable through ObjectPool. Recycling drops the elements and marks the instance as
 * pooled, so callers must not use it after Delete.
 */
namespace Game;

/// <summary>A pooled list.</summary>
[NotReplaceable]
public sealed class GList<T> : List<T>, IObjectPoolItem, IPoolStatus
{
    bool bDestroyed;

    bool IPoolStatus.InPool => bDestroyed;

    public static GList<T> New() => ObjectPool<GList<T>>.New();

    public static void Delete(GList<T>? list) => ObjectPool<GList<T>>.Delete(list);

    public void poolInitial() => bDestroyed = false;

    public void poolRecycle()
    {
        bDestroyed = true;
        Clear();
    }
}
