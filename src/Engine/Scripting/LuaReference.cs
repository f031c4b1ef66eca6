namespace Engine.Scripting;

/// <summary>A Lua value that C# holds. The same Lua value gives the same object for as long as C# keeps it.</summary>
/// <remarks>What C# dropped is released in Lua with the environment's next tick.</remarks>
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

    /// <summary>The place in Lua's registry that keeps the value alive.</summary>
    internal int Id { get; }

    public override string ToString() => $"{GetType().Name} {identity:x}";

    ~LuaReference() => Environment.Drop(Id, identity);
}
