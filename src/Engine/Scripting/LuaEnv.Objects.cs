using static Engine.Scripting.Native;

namespace Engine.Scripting;

/// <summary>C# objects and types that scripts hold.</summary>
public sealed unsafe partial class LuaEnv
{
    /// <summary>Distinguishes our user data from that of Lua's libraries.</summary>
    const int Mark = 0x5C0DE5;

    readonly ObjectSlots slots = new();
    readonly Dictionary<Type, LuaTable> metatables = [];
    readonly Dictionary<Type, LuaTable> typeTables = [];
    readonly Dictionary<LuaTable, Type> typesByTable = [];

    /// <summary>
    /// A weak Lua table from slots to user data. While a script holds an object, the object is always the same Lua value.
    /// </summary>
    readonly LuaTable handles;

    LuaFunction? toText;

    struct Handle
    {
        public int Slot;
        public int Mark;
    }

    internal void PushHandle(nint lua, object item)
    {
        lua_rawgeti(lua, Registry, handles.Id);
        if (!TryPushKnown(lua, item))
            PushNew(lua, item);
        lua_rotate(lua, -2, 1);
        Pop(lua, 1);
    }

    /// <summary>
    /// Pushes the user data of an object if a script holds it. Expects the table <see cref="handles"/> on top of the stack.
    /// </summary>
    bool TryPushKnown(nint lua, object item)
    {
        if (!slots.TryFind(item, out int slot))
            return false;
        if (lua_rawgeti(lua, -1, slot) == LuaType.UserData)
            return true;
        Pop(lua, 1); // Lua has collected the old user data, but hasn't called ReleaseHandle yet.
        return false;
    }

    void PushNew(nint lua, object item)
    {
        var metatable = MetatableOf(item.GetType());
        int slot = slots.Add(item);
        var handle = (Handle*)lua_newuserdatauv(lua, (nuint)sizeof(Handle), 0);
        (handle->Slot, handle->Mark) = (slot, Mark);
        lua_rawgeti(lua, Registry, metatable.Id);
        lua_setmetatable(lua, -2);
        lua_pushvalue(lua, -1);
        lua_rawseti(lua, -3, slot);
    }

    object? ReadHandle(nint lua, int index)
    {
        var handle = (Handle*)lua_touserdata(lua, index);
        return handle->Mark == Mark ? slots[handle->Slot] : null;
    }

    static int ReleaseHandle(LuaEnv env, nint lua)
    {
        var handle = (Handle*)lua_touserdata(lua, 1);
        env.slots.Release(handle->Slot);
        handle->Slot = 0;
        return 0;
    }

    /// <summary>Reads an exported type, given as CS.Name or as a Type object.</summary>
    internal Type? ReadType(nint lua, int index)
    {
        var type = ReadObject(lua, index) switch
        {
            LuaTable table => typesByTable.GetValueOrDefault(table),
            var other => other as Type,
        };
        return type != null && Types.Contains(type) ? type : null;
    }

    /// <summary>Takes a full or simple name. Returns the type's table, or true for a namespace.</summary>
    static int FindType(LuaEnv env, nint lua)
    {
        string name = env.Read<string>(lua, 1) ?? "";
        if (env.Types.IsNamespace(name))
        {
            lua_pushboolean(lua, 1);
            return 1;
        }
        env.PushObject(lua, env.Types.Find(name) is { } type ? env.TableOf(type) : null);
        return 1;
    }

    /// <summary>The table with a type's static members, which scripts call to construct objects.</summary>
    internal LuaTable TableOf(Type type)
    {
        if (!typeTables.TryGetValue(type, out var table))
        {
            var bind = Function((env, lua) => MemberBinder.BindStatic(env, lua, type));
            table = Helpers.TypeTable.Call<LuaTable>(bind, Function(MemberBinder.Constructor(type)), type.Name)!;
            typeTables.Add(type, table);
            typesByTable.Add(table, type);
        }
        return table;
    }

    LuaTable MetatableOf(Type type)
    {
        if (!metatables.TryGetValue(type, out var metatable))
        {
            toText ??= Function(static (env, lua) =>
            {
                env.PushObject(lua, env.ReadObject(lua, 1)?.ToString() ?? "");
                return 1;
            });
            var bind = Function((env, lua) => MemberBinder.BindInstance(env, lua, type));
            var invoke = typeof(Delegate).IsAssignableFrom(type) ? Function(MemberBinder.Invoke(type)) : null;
            metatable = Helpers.ObjectMeta.Call<LuaTable>(bind, toText, invoke)!;
            foreach (var (name, callback) in MemberBinder.Operators(type))
                metatable[name] = Function(callback);
            metatables.Add(type, metatable);
        }
        return metatable;
    }
}
