namespace Game;

/// <summary>A pooled list.</summary>
[NotReplaceable]
public sealed class GList<T> : List<T>, IObjectPoolItem, IPooledOnce
{
    bool bDestroyed;

    bool IPooledOnce.InPool => bDestroyed;

    public static GList<T> New() => ObjectPool<GList<T>>.New();

    public static void Delete(GList<T>? list) => ObjectPool<GList<T>>.Delete(list);

    public void poolInitial() => bDestroyed = false;

    public void poolRecycle()
    {
        bDestroyed = true;
        Clear();
    }
}
