/*
 * Pools objects by type, with one class for a type known at run time and a generic one for a type
 * known at compile time. When the generic class is first used, it registers its stack in the map,
 * so from then on both draw on the same objects. Either way, poolInitial runs when an object is
 * taken, and the shared Recycle decides whether a returned one is cleared and kept.
 */
using Engine;

namespace Game;

/// <summary>The pools of all types, for code that knows the type only at run time.</summary>
[NotReplaceable]
public static class ObjectPool
{
    const int MaxCount = 1000;

    static readonly Dictionary<Type, Stack<IObjectPoolItem>> map = [];

    public static IObjectPoolItem Pop(Type type)
    {
        var item = map.TryGetValue(type, out var stack) && stack.TryPop(out var held)
            ? held
            : (IObjectPoolItem)Activator.CreateInstance(type)!;
        item.poolInitial();
        return item;
    }

    public static void Push(IObjectPoolItem? item)
    {
        if (item == null)
            return;
        if (!map.TryGetValue(item.GetType(), out var stack))
            map[item.GetType()] = stack = new Stack<IObjectPoolItem>();
        Recycle(item, stack);
    }

    public static void AddObjectPool(Type type, Stack<IObjectPoolItem> stack) => map[type] = stack;

    public static Stack<IObjectPoolItem>? GetObjectPool(Type type) => map.GetValueOrDefault(type);

    /// <summary>
    /// InPool has to be read before poolRecycle, which sets it in ObjectPoolItem. Types without
    /// IPoolStatus, such as CdStruct, aren't checked, so their users must return each object only
    /// once.
    /// </summary>
    internal static void Recycle(IObjectPoolItem item, Stack<IObjectPoolItem> stack)
    {
        // If an object were in the pool twice, two users would get it.
        if (item is IPoolStatus { InPool: true })
        {
            Log.Error($"A pooled {item.GetType().Name} was returned to its pool twice; the second time is ignored");
            return;
        }
        item.poolRecycle();
        // When 1000 objects are held, a further one is still cleared, but then left to the garbage
        // collector.
        if (stack.Count < MaxCount)
            stack.Push(item);
    }
}

/// <summary>The pool of a type.</summary>
[NotReplaceable]
public static class ObjectPool<T> where T : class, IObjectPoolItem, new()
{
    static readonly Stack<IObjectPoolItem> freeItems = new();

    static ObjectPool() => ObjectPool.AddObjectPool(typeof(T), freeItems);

    public static int StackCount => freeItems.Count;

    public static T New()
    {
        var item = freeItems.TryPop(out var held) ? (T)held : new T();
        item.poolInitial();
        return item;
    }

    public static void Delete(T? item)
    {
        if (item != null)
            Recycle(item);
    }

    public static void Recycle(T item) => ObjectPool.Recycle(item, freeItems);
}
