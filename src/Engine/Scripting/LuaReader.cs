/*
 * Picks, for each C# type T, a function that turns the Lua value at a stack index into a T, and
 * keeps it in a static field, so that the reflection behind the choice runs once per type.
 * LuaReader makes the choice, and LuaReaders holds the generic methods that it binds for arrays,
 * lists, dictionaries and nullable structs. Those methods read elements through env.Read, and
 * their loops pop everything that they push.
 */
using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Converts Lua functions to delegates and Lua tables to collections or types.</summary>
static class LuaReader<T>
{
    /// <summary>Null for types that need no conversion. The function itself returns null if it can't convert the Lua value.</summary>
    public static readonly Func<LuaEnv, nint, int, T?>? Read = Choose();

    /// <summary>
    /// The order of the tests matters. Collections come before LuaContract, so a table read as
    /// IList&lt;int&gt; is copied into a List&lt;int&gt;, even though IList&lt;int&gt; is an
    /// interface.
    /// </summary>
    static Func<LuaEnv, nint, int, T?>? Choose()
    {
        if (typeof(T).IsSubclassOf(typeof(MulticastDelegate)))
        {
            return (env, lua, index) => env.ReadObject(lua, index) switch
            {
                LuaFunction function => (T)(object)function.As(typeof(T)),
                T given => given,
                _ => default,
            };
        }
        if (typeof(T) == typeof(Type))
            return (env, lua, index) => (T?)(object?)env.ReadType(lua, index);
        if (typeof(T).IsSZArray)
            return Make(nameof(LuaReaders.ReadArray), typeof(T).GetElementType()!);
        if (LuaReaders.IsCollection(typeof(T)))
        {
            // One type argument means a list and two mean a dictionary: IList<int> binds
            // ReadList<IList<int>, int>, and Dictionary<string, int> binds ReadDictionary<string,
            // int>.
            return typeof(T).GetGenericArguments() is [var item]
                ? Make(nameof(LuaReaders.ReadList), typeof(T), item)
                : Make(nameof(LuaReaders.ReadDictionary), typeof(T).GetGenericArguments());
        }

        // Lua tables can implement C# interfaces.
        if (LuaContract.CanImplement(typeof(T)))
        {
            return (env, lua, index) => env.ReadObject(lua, index) switch
            {
                LuaTable table => (T)LuaContract.Of(typeof(T), table),
                T given => given,
                _ => default,
            };
        }
        return Nullable.GetUnderlyingType(typeof(T)) is { } value ? Make(nameof(LuaReaders.ReadNullable), value) : null;
    }

    /// <summary>
    /// The parts must match the method's type parameters in number and order, or MakeGenericMethod
    /// throws.
    /// </summary>
    static Func<LuaEnv, nint, int, T?> Make(string method, params Type[] parts) =>
        typeof(LuaReaders).GetMethod(method, BindingFlags.Static | BindingFlags.Public)!.MakeGenericMethod(parts)
            .CreateDelegate<Func<LuaEnv, nint, int, T?>>();
}

static class LuaReaders
{
    static readonly HashSet<Type> collections =
    [
        typeof(List<>), typeof(IList<>), typeof(ICollection<>), typeof(IEnumerable<>), typeof(IReadOnlyList<>),
        typeof(IReadOnlyCollection<>), typeof(Dictionary<,>),
    ];

    /// <summary>Whether Lua tables can be converted to the type.</summary>
    public static bool IsCollection(Type type) =>
        type.IsSZArray || type.IsGenericType && collections.Contains(type.GetGenericTypeDefinition());

    public static T?[]? ReadArray<T>(LuaEnv env, nint lua, int index)
    {
        if (lua_type(lua, index) != LuaType.Table)
            return env.ReadObject(lua, index) as T?[];
        // A negative index counts from the top, so it would shift with each push: a table at -1
        // would be at -2 once its first item is pushed.
        index = lua_absindex(lua, index);
        var items = new T?[lua_rawlen(lua, index)];
        for (int i = 0; i < items.Length; i++)
        {
            // Lua's item 1 becomes items[0]. Raw access ignores metamethods, as does the length
            // above.
            lua_rawgeti(lua, index, i + 1);
            items[i] = env.Read<T>(lua, -1);
            Pop(lua, 1);
        }
        return items;
    }

    /// <summary>
    /// The cast to TList succeeds because List&lt;T&gt; implements all the single-argument
    /// interfaces in the collections set.
    /// </summary>
    public static TList? ReadList<TList, T>(LuaEnv env, nint lua, int index) where TList : class =>
        (lua_type(lua, index) == LuaType.Table ? new List<T?>(ReadArray<T>(env, lua, index)!) : env.ReadObject(lua, index)) as TList;

    public static Dictionary<TKey, T?>? ReadDictionary<TKey, T>(LuaEnv env, nint lua, int index) where TKey : notnull
    {
        if (lua_type(lua, index) != LuaType.Table)
            return env.ReadObject(lua, index) as Dictionary<TKey, T?>;
        index = lua_absindex(lua, index);
        Dictionary<TKey, T?> items = [];
        lua_pushnil(lua);
        // lua_next replaces the key on top with the next key and its value. At the end it only
        // pops the key, which leaves the stack balanced.
        while (lua_next(lua, index) != 0)
        {
            lua_pushvalue(lua, -2); // Reading a number as a string changes it on the stack, but lua_next needs the original key.
            // The key's copy is at -1, the value at -2 and the original key at -3. Popping two
            // leaves the original for lua_next. If two Lua keys convert to the same TKey, the
            // later one wins.
            items[env.Read<TKey>(lua, -1)!] = env.Read<T>(lua, -2);
            Pop(lua, 2);
        }
        return items;
    }

    public static T? ReadNullable<T>(LuaEnv env, nint lua, int index) where T : struct => env.Read<T>(lua, index);
}
