namespace Engine.Scripting;

/// <summary>Represents what Lua can't: null in a table, and whether an empty table is an array or an object.</summary>
/// <param name="array">The metatable that marks arrays.</param>
sealed class JsonMarks(LuaTable array)
{
    public LuaTable Array { get; } = array;
    public object Null { get; } = new JsonNull();

    sealed class JsonNull
    {
        public override string ToString() => "null";
    }
}
