namespace Engine.Scripting;

/// <summary>What JSON tells apart and Lua doesn't: null from nothing, and an empty array from an empty object.</summary>
/// <param name="array">The metatable of the tables that are arrays.</param>
sealed class JsonMarks(LuaTable array)
{
    public LuaTable Array { get; } = array;
    public object Null { get; } = new JsonNull();

    sealed class JsonNull
    {
        public override string ToString() => "null";
    }
}
