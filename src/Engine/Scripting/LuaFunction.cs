namespace Engine.Scripting;

/// <summary>A Lua function that C# can call, directly or as a delegate.</summary>
public sealed class LuaFunction : LuaReference
{
    readonly Dictionary<Type, Delegate> delegates = [];

    internal LuaFunction(LuaEnv environment, int id, nint identity) : base(environment, id, identity)
    {
    }

    /// <summary>Calls the function and returns all its results.</summary>
    public object?[] Call(params ReadOnlySpan<object?> arguments)
    {
        nint lua = Begin(arguments);
        return Environment.EndWithAll(lua, arguments.Length);
    }

    /// <summary>Calls the function and returns its first result.</summary>
    public T? Call<T>(params ReadOnlySpan<object?> arguments)
    {
        nint lua = Begin(arguments);
        return Environment.End<T>(lua, arguments.Length);
    }

    /// <summary>Returns the same delegate each time, so that scripts can remove listeners that they added.</summary>
    public Delegate As(Type type)
    {
        if (!delegates.TryGetValue(type, out var created))
        {
            created = LuaDelegates.Create(type, this);
            delegates.Add(type, created);
        }
        return created;
    }

    public T As<T>() where T : Delegate => (T)As(typeof(T));

    nint Begin(ReadOnlySpan<object?> arguments)
    {
        nint lua = Environment.Begin(this, arguments.Length);
        foreach (object? argument in arguments)
            Environment.PushObject(lua, argument);
        return lua;
    }
}
