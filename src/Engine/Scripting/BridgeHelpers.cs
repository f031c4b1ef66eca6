namespace Engine.Scripting;

/// <summary>The functions that bridge.lua returns, in their order.</summary>
sealed class BridgeHelpers(object?[] functions)
{
    /// <summary>(bind, text, invoke) -> the metatable for the objects of a type.</summary>
    public LuaFunction ObjectMeta { get; } = (LuaFunction)functions[0]!;

    /// <summary>(bind, constructor, name) -> a type as scripts see it.</summary>
    public LuaFunction TypeTable { get; } = (LuaFunction)functions[1]!;

    /// <summary>(table, key) -> value</summary>
    public LuaFunction Get { get; } = (LuaFunction)functions[2]!;

    /// <summary>(table, key, value)</summary>
    public LuaFunction Set { get; } = (LuaFunction)functions[3]!;

    public LuaFunction SetMetatable { get; } = (LuaFunction)functions[4]!;

    /// <summary>(table, key) -> the next key and its value, or nil at the end.</summary>
    public LuaFunction Next { get; } = (LuaFunction)functions[5]!;
}
