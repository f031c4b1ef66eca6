using System.Text.RegularExpressions;

namespace Engine.Graphics;

/// <summary>A program that colours what a material covers. The GPU compiles it when it is first used.</summary>
public sealed partial class Shader
{
    readonly HashSet<int> values = [];

    public Shader(string name, string vertex, string fragment)
    {
        foreach (Match uniforms in Uniforms().Matches(vertex + "\n" + fragment))
        {
            // "_Color = vec4(1, 0, 0, 1), _Size" declares two.
            string list = Brackets().Replace(uniforms.Groups["list"].Value, "");
            foreach (string declaration in list.Split(','))
                values.Add(ShaderValue.Number(declaration.Split('=', '[')[0].Trim()));
        }
        State = ReadState(fragment);
        OwnValues = OwnValue.Resolve(ref vertex, ref fragment);
        (Name, Vertex, Fragment) = (name, vertex, fragment);
    }

    public string Name { get; }

    public string Vertex { get; }

    public string Fragment { get; }

    /// <summary>
    /// How its materials blend unless they say otherwise; its text says it in lines such as "#pragma blend add" and
    /// "#pragma depth test write".
    /// </summary>
    public DrawState State { get; }

    internal OwnValue[] OwnValues { get; }

    /// <summary>Set by the GPU layer, which keeps the compiled program here.</summary>
    internal object? Program;

    /// <summary>Whether it reads the value of that number (see <see cref="ShaderValue"/>).</summary>
    public bool Has(int value) => values.Contains(value);

    public bool Has(string value) => Has(ShaderValue.Number(value));

    static DrawState ReadState(string text)
    {
        var state = new DrawState();
        foreach (Match line in States().Matches(text))
        {
            foreach (Capture word in line.Groups["word"].Captures)
            {
                state = (line.Groups["subject"].Value, word.Value) switch
                {
                    ("blend", var name) => state with { Blend = Enum.Parse<Blend>(name, ignoreCase: true) },
                    ("depth", "test") => state with { DepthTest = true },
                    ("depth", "write") => state with { DepthWrite = true },
                    ("cull", "back") => state with { CullBack = true },
                    ("color", "none") => state with { WriteColor = false },
                    var (subject, name) => throw new FormatException($"Unknown shader state \"{subject} {name}\""),
                };
            }
        }
        return state;
    }

    [GeneratedRegex(@"^\s*(uniform|own)\s+\w+\s+(?<list>[^;]+);", RegexOptions.Multiline)]
    private static partial Regex Uniforms();

    [GeneratedRegex(@"\([^()]*\)")]
    private static partial Regex Brackets();

    [GeneratedRegex(@"^#pragma\s+(?<subject>blend|depth|cull|color)([ \t]+(?<word>\w+))+", RegexOptions.Multiline)]
    private static partial Regex States();
}
