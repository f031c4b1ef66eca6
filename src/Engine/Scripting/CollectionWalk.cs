using System.Collections;

namespace Engine.Scripting;

/// <summary>Lets "pairs" iterate over a C# collection: keys and values, or indexes from 0 and items.</summary>
sealed class CollectionWalk(IEnumerable collection)
{
    // IDictionary's own enumerator separates keys and values. IEnumerable's would return each pair as one object.
    readonly IEnumerator items = collection is IDictionary dictionary ? dictionary.GetEnumerator() : collection.GetEnumerator();
    long index;

    public static int Begin(LuaEnv env, nint lua)
    {
        env.PushObject(lua, new CollectionWalk(env.Read<IEnumerable>(lua, 1)!));
        return 1;
    }

    /// <summary>Returns the next pair, or nothing at the end.</summary>
    public static int Step(LuaEnv env, nint lua)
    {
        var walk = env.Read<CollectionWalk>(lua, 1)!;
        if (!walk.items.MoveNext())
            return 0;
        var entry = walk.items is IDictionaryEnumerator pairs
            ? pairs.Entry
            : new DictionaryEntry(walk.index++, walk.items.Current);
        env.PushObject(lua, entry.Key);
        env.PushObject(lua, entry.Value);
        return 2;
    }
}
