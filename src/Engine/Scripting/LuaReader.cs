using System.Reflection;
using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>Reads the types that Lua has no value for but can stand for: delegates, arrays, types and nullable values.</summary>
static class LuaReader<T>
{
    /// <summary>Null for all other types; its result is null when the Lua value doesn't serve.</summary>
    public static readonly Func<LuaEnv, nint, int, T?>? Read = Choose();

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
        if (LuaReaders.IsList(typeof(T)))
            return Make(nameof(LuaReaders.ReadList), typeof(T).GetGenericArguments()[0]);
        if (LuaContract.CanBe(typeof(T)))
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

    static Func<LuaEnv, nint, int, T?> Make(string method, Type part) =>
        typeof(LuaReaders).GetMethod(method, BindingFlags.Static | BindingFlags.Public)!.MakeGenericMethod(part)
            .CreateDelegate<Func<LuaEnv, nint, int, T?>>();
}

static class LuaReaders
{
    /// <summary>Can be had as an array, too.</summary>
    public static bool IsList(Type type) => type.IsGenericType && type.GetGenericTypeDefinition() == typeof(IReadOnlyList<>);

    /// <summary>An array, or a new one with the elements of a Lua table.</summary>
    public static T?[]? ReadArray<T>(LuaEnv env, nint lua, int index)
    {
        if (lua_type(lua, index) != LuaType.Table)
            return env.ReadObject(lua, index) as T?[];
        index = lua_absindex(lua, index);
        var items = new T?[lua_rawlen(lua, index)];
        for (int i = 0; i < items.Length; i++)
        {
            lua_rawgeti(lua, index, i + 1);
            items[i] = env.Read<T>(lua, -1);
            Pop(lua, 1);
        }
        return items;
    }

    public static IReadOnlyList<T?>? ReadList<T>(LuaEnv env, nint lua, int index) =>
        lua_type(lua, index) == LuaType.Table ? ReadArray<T>(env, lua, index) : env.ReadObject(lua, index) as IReadOnlyList<T?>;

    public static T? ReadNullable<T>(LuaEnv env, nint lua, int index) where T : struct => env.Read<T>(lua, index);
}
