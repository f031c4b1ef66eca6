using System.Numerics;
using System.Reflection;
using Engine;
using Engine.Scripting;
using Google.Protobuf;
using Google.Protobuf.Collections;
using Google.Protobuf.Reflection;
using Protocol;

namespace Game;

/// <summary>The types that the game's scripts can use: those marked [ForScripts], messages, tables and vectors.</summary>
public static class ScriptTypes
{
    /// <summary>The client's classes in this namespace look up rows of the config tables.</summary>
    const string TableNamespace = nameof(PallixResource) + ".";

    /// <summary>The namespaces that are searched first for a simple name.</summary>
    static readonly string[] searchOrder = [nameof(Game), nameof(Tovrin), nameof(PallixResource)];

    static Assembly Client => typeof(GameApp).Assembly;

    static Assembly Formats => typeof(GROUND).Assembly;

    /// <summary>The assemblies whose methods scripts can replace.</summary>
    public static Assembly[] ReplaceableAssemblies => [Client, Formats];

    public static ExportedTypes Exported()
    {
        var types = new ExportedTypes(searchOrder);
        foreach (var library in GameLibraries.All)
            types.AddMarked(library);
        return types.Add(Client, static name => name.StartsWith(TableNamespace))
            .Add(typeof(Tovrin.Server_Prop).Assembly, ScriptMessages.Includes)
            .AddMarked(typeof(Clock).Assembly)
            .Add(typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion))
            .Add(typeof(RepeatedField<>), typeof(MessagePool<>), typeof(MessageParser<>), typeof(MessageDescriptor));
    }

    public static LuaEnv NewEnvironment()
    {
        var env = new LuaEnv(Exported());
        var replaceable = new ExportedTypes(searchOrder);
        foreach (var library in ReplaceableAssemblies)
            replaceable.Add(library, static _ => true);
        ReplaceableMethods.AddTo(env, replaceable);
        return env;
    }
}
