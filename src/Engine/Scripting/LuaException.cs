namespace Engine.Scripting;

/// <summary>An error that a script raised, or that C# code raised while a script called it.</summary>
public sealed class LuaException(string message, string luaTrace = "", Exception? inner = null) : Exception(message, inner)
{
    /// <summary>The stack trace of the scripts.</summary>
    public string LuaTrace { get; } = luaTrace;

    public override string ToString() => string.Join('\n', Message, LuaTrace, base.ToString());
}
