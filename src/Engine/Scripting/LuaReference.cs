namespace Engine.Scripting;

/// <summary>A Lua value that C# holds. While C# holds it, the same Lua value is always the same object.</summary>
public abstract class LuaReference
{
    readonly nint identity;

    internal LuaReference(LuaEnv environment, int id, nint identity)
    {
        Environment = environment;
        Id = id;
        this.identity = identity;
    }

    public LuaEnv Environment { get; }

    /// <summary>The index in Lua's registry, which keeps the value alive.</summary>
    internal int Id { get; }

    public override string ToString() => $"{GetType().Name} {identity:x}";

    ~LuaReference() => Environment.Drop(Id, identity);
}
