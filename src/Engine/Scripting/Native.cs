using System.Runtime.InteropServices;

namespace Engine.Scripting;

enum LuaType
{
    None = -1,
    Nil,
    Boolean,
    LightUserData,
    Number,
    String,
    Table,
    Function,
    UserData,
    Thread,
}

/// <summary>The functions of Lua 5.4's C API that the bridge uses.</summary>
/// <remarks>
/// A Lua error must never jump over managed frames, because that crashes .NET. So callbacks must not call functions that can raise
/// errors, and other code must call them in protected mode.
/// </remarks>
static unsafe partial class Native
{
    public const string Library = "lua54";

    public const int Registry = -1001000;
    public const int AllResults = -1;

    /// <summary>The space on the stack that is enough to read or create one level of nested tables.</summary>
    public const int StackPerLevel = 8;

    /// <summary>The index of the first value that a function carries with it.</summary>
    public const int FirstUpvalue = Registry - 1;

    [DllImport(Library)] public static extern nint luaL_newstate();
    [DllImport(Library)] public static extern void luaL_openlibs(nint lua);
    [DllImport(Library)] public static extern void lua_close(nint lua);
    [DllImport(Library)] public static extern int luaL_loadbufferx(nint lua, byte* text, nuint length, byte* name, byte* mode);
    [DllImport(Library)] public static extern int lua_pcallk(nint lua, int args, int results, int handler, nint ctx, nint k);
    [DllImport(Library)] public static extern void luaL_traceback(nint lua, nint from, byte* message, int level);
    [DllImport(Library)] public static extern int luaL_ref(nint lua, int table);
    [DllImport(Library)] public static extern void luaL_unref(nint lua, int table, int reference);
    [DllImport(Library)] public static extern byte* lua_tolstring(nint lua, int index, out nuint length);
    [DllImport(Library)] public static extern void lua_pushlstring(nint lua, byte* text, nuint length);
    [DllImport(Library)] public static extern void lua_pushcclosure(nint lua, delegate* unmanaged[Cdecl]<nint, int> f, int n);
    [DllImport(Library)] public static extern byte* lua_setupvalue(nint lua, int function, int upvalue);
    [DllImport(Library)] public static extern void lua_createtable(nint lua, int array, int hash);
    [DllImport(Library)] public static extern void* lua_newuserdatauv(nint lua, nuint size, int values);
    [DllImport(Library)] public static extern void lua_rawset(nint lua, int table);
    [DllImport(Library)] public static extern void lua_rawseti(nint lua, int table, long key);
    [DllImport(Library)] public static extern int lua_next(nint lua, int table);
    [DllImport(Library)] public static extern int lua_checkstack(nint lua, int count);
    [DllImport(Library)] public static extern void lua_toclose(nint lua, int index);

    // This can run __close handlers, so it can't suppress the GC transition.
    [DllImport(Library)] public static extern void lua_settop(nint lua, int index);

    // These are short and call nothing back, so the GC transition would take longer than the call.
    [DllImport(Library), SuppressGCTransition] public static extern int lua_gettop(nint lua);
    [DllImport(Library), SuppressGCTransition] public static extern int lua_absindex(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern void lua_pushvalue(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern void lua_rotate(nint lua, int index, int count);
    [DllImport(Library), SuppressGCTransition] public static extern LuaType lua_type(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern int lua_isinteger(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern long lua_tointegerx(nint lua, int index, int* ok);
    [DllImport(Library), SuppressGCTransition] public static extern double lua_tonumberx(nint lua, int index, int* ok);
    [DllImport(Library), SuppressGCTransition] public static extern int lua_toboolean(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern void* lua_touserdata(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern nint lua_topointer(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern nuint lua_rawlen(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern void lua_pushnil(nint lua);
    [DllImport(Library), SuppressGCTransition] public static extern void lua_pushinteger(nint lua, long value);
    [DllImport(Library), SuppressGCTransition] public static extern void lua_pushnumber(nint lua, double value);
    [DllImport(Library), SuppressGCTransition] public static extern void lua_pushboolean(nint lua, int value);
    [DllImport(Library), SuppressGCTransition] public static extern LuaType lua_rawgeti(nint lua, int table, long key);
    [DllImport(Library), SuppressGCTransition] public static extern LuaType lua_rawget(nint lua, int table);
    [DllImport(Library), SuppressGCTransition] public static extern int lua_getmetatable(nint lua, int index);
    [DllImport(Library), SuppressGCTransition] public static extern int lua_setmetatable(nint lua, int index);

    public static void Pop(nint lua, int count) => lua_settop(lua, -count - 1);
}
