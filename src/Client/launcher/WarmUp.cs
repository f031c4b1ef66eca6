using System.Collections.Immutable;
using System.Numerics;
using System.Xml.Linq;
using Engine;
using Engine.Graphics;
using Engine.Scripting;
using Engine.Text;

namespace Game;

/// <summary>
/// The first use of code is slow, because .NET has to load and compile it. So while the window opens, other threads run the code
/// that the first frames need, with small examples.
/// </summary>
[NotReplaceable]
public static class WarmUp
{
    /// <summary>Callers needn't wait for the task.</summary>
    public static Task Start() => Task.WhenAll(Task.Run(ReadFiles), Task.Run(RunScripts), Task.Run(ReadShader), Task.Run(Fonts.Prepare));

    static void ReadFiles()
    {
        Json.Read<Dictionary<string, string>>("""{ "a": "b" }""")!.ToImmutableSortedDictionary(StringComparer.Ordinal).GetValueOrDefault("a");
        Json.Read<FileList>("""{ "Files": { "a": { "Size": 1 } } }""");
        XDocument.Parse("<a b='c'>d</a>");
        var cipher = new NetCrypte();
        cipher.Decrypte(cipher.Encrypte([1]));
    }

    /// <summary>Uses a property of each type, and the delegate types that the game's scripts need first.</summary>
    static void RunScripts()
    {
        using var env = new LuaEnv(ScriptTypes.Exported().Add(typeof(Sample)));
        env.Globals["sample"] = new Sample();
        var callback = (LuaFunction)env.Run("""
            for _, member in ipairs { 'Text', 'Int', 'Long', 'UInt', 'Float', 'Double', 'Bool', 'Vector' } do
              sample[member] = sample[member]
            end
            sample:Use(sample, 'a', 1)
            return function() end
            """)[0]!;
        callback.As<Action>()();
        callback.As<Action<float>>()(0);
        callback.As<Action<string>>()("");
        callback.As<Action<GEvent>>();
    }

    static void ReadShader() => _ = new Shader("", "uniform vec4 _A;", "#pragma blend add\nown vec4 _B = vec4(1, 0, 0, 1);");

    sealed class Sample
    {
        public string Text { get; set; } = "";
        public int Int { get; set; }
        public long Long { get; set; }
        public uint UInt { get; set; }
        public float Float { get; set; }
        public double Double { get; set; }
        public bool Bool { get; set; }
        public Vector2 Vector { get; set; }

        public Sample Use(Sample other, string text, int number) => other;
    }
}
