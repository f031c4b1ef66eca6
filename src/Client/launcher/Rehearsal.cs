using System.Collections.Immutable;
using System.Numerics;
using System.Xml.Linq;
using Engine;
using Engine.Graphics;
using Engine.Scripting;

namespace Game;

/// <summary>
/// Whatever .NET does for the first time takes it far longer than the next time. So while the window opens, other
/// threads go through what the first frames will do, with things of their own.
/// </summary>
[NotReplaceable]
public static class Rehearsal
{
    /// <summary>Nobody need wait for it.</summary>
    public static Task Begin() => Task.WhenAll(Task.Run(ReadFiles), Task.Run(RunScripts), Task.Run(ReadShader));

    static void ReadFiles()
    {
        Json.Read<Dictionary<string, string>>("""{ "a": "b" }""")!.ToImmutableSortedDictionary(StringComparer.Ordinal).GetValueOrDefault("a");
        Json.Read<LocalPlatform>("""{ "Settings": { "a": "b" }, "Notices": [{}], "Directory": { "1": [{ "Name": "a" }] } }""");
        Json.Read<FileList>("""{ "Files": { "a": { "Size": 1 } } }""");
        XDocument.Parse("<a b='c'>d</a>");
        var cipher = new NetCrypte();
        cipher.Decrypte(cipher.Encrypte([1]));
    }

    /// <summary>Uses a member of each kind, and the delegates that the game's own scripts begin with.</summary>
    static void RunScripts()
    {
        using var env = new LuaEnv(ScriptTypes.Exported().Add(typeof(Prop)));
        env.Globals["prop"] = new Prop();
        var heard = (LuaFunction)env.Run("""
            for _, member in ipairs { 'Text', 'Whole', 'Large', 'Id', 'Part', 'Exact', 'Yes', 'Place' } do
              prop[member] = prop[member]
            end
            prop:Use(prop, 'a', 1)
            return function() end
            """)[0]!;
        heard.As<Action>()();
        heard.As<Action<float>>()(0);
        heard.As<Action<string>>()("");
        heard.As<Action<GEvent>>();
    }

    static void ReadShader() => _ = new Shader("", "uniform vec4 _A;", "#pragma blend add\nown vec4 _B = vec4(1, 0, 0, 1);");

    sealed class Prop
    {
        public string Text { get; set; } = "";
        public int Whole { get; set; }
        public long Large { get; set; }
        public uint Id { get; set; }
        public float Part { get; set; }
        public double Exact { get; set; }
        public bool Yes { get; set; }
        public Vector2 Place { get; set; }

        public Prop Use(Prop other, string text, int number) => other;
    }
}
