using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Display;
using Engine.Scripting;
using Engine.Text;
using Engine.Web;

namespace Game;

/// <summary>What the game's scripts can reach: the whole game, its messages and tables, windows, and the scene.</summary>
static class ScriptTypes
{
    /// <summary>Where a simple name is looked for first.</summary>
    static readonly string[] order = [nameof(Game), nameof(Tovrin), nameof(PallixResource)];

    static readonly string[] engineParts = ["Engine.Ui.", "Engine.Scenes.", "Engine.Graphics."];

    public static LuaEnv NewEnvironment()
    {
        var types = new ExportedTypes(order)
            .Add(typeof(GameApp).Assembly, static _ => true)
            .Add(typeof(Tovrin.Server_Prop).Assembly, ScriptMessages.Includes)
            .Add(typeof(Clock).Assembly, static name => engineParts.Any(name.StartsWith))
            .Add(typeof(Clock), typeof(Log), typeof(Screen), typeof(Preferences), typeof(WebRequest), typeof(WebForm))
            .Add(typeof(DataAsset), typeof(ObjectTemplate), typeof(Key), typeof(RichText))
            .Add(typeof(Vector2), typeof(Vector3), typeof(Vector4), typeof(Quaternion));
        var env = new LuaEnv(types);
        ReplaceableMethods.AddTo(env, types);
        return env;
    }
}
