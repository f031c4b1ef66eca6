using System.Numerics;
using Engine;
using Engine.Scripting;

namespace Game;

/// <summary>What the game's scripts can reach: the types marked [ForScripts], all messages and tables, and vectors.</summary>
static class ScriptTypes
{
    const string TableLookups = nameof(PallixResource) + ".";

    /// <summary>Where a simple name is looked for first.</summary>
    static readonly string[] order = [nameof(Game), nameof(Tovrin), nameof(PallixResource)];

    public static LuaEnv NewEnvironment()
    {
        var client = typeof(GameApp).Assembly;
        var types = new ExportedTypes(order);
        foreach (var library in GameLibraries.All)
            types.AddMarked(library);
        types.Add(client, static name => name.StartsWith(TableLookups))
            .Add(typeof(Tovrin.Server_Prop).Assembly, ScriptMessages.Includes)
            .AddMarked(typeof(Clock).Assembly)
            .Add(typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion));
        var env = new LuaEnv(types);
        ReplaceableMethods.AddTo(env, new ExportedTypes(order).Add(client, static _ => true));
        return env;
    }
}
