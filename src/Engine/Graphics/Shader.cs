using System.Text.RegularExpressions;

namespace Engine.Graphics;

/// <summary>A shader program. The GPU compiles it at its first use.</summary>
public sealed partial class Shader
{
    readonly HashSet<int> values = [];

    public Shader(string name, string vertex, string fragment)
    {
        foreach (Match uniforms in Uniforms().Matches(vertex + "\n" + fragment))
        {
            // A declaration such as "_Color = vec4(1, 0, 0, 1), _Size" contains two names.
            string list = Brackets().Replace(uniforms.Groups["list"].Value, "");
            foreach (string declaration in list.Split(','))
                values.Add(ShaderValue.Id(declaration.Split('=', '[')[0].Trim()));
        }
        State = ReadState(fragment);
        OwnValues = OwnValue.Resolve(ref vertex, ref fragment);
        (Name, Vertex, Fragment) = (name, vertex, fragment);
    }

    public string Name { get; }

    public string Vertex { get; }

    public string Fragment { get; }

    /// <summary>
    /// The default state of materials with this shader. Set by lines such as "#pragma blend add" and "#pragma depth test
    /// write" in the source.
    /// </summary>
    public DrawState State { get; }

    /// <summary>The values that the source declares with "own" instead of "uniform".</summary>
    internal OwnValue[] OwnValues { get; }

    /// <summary>The compiled program, which is managed by the GPU.</summary>
    internal object? Program;

    /// <summary>Whether the shader uses a value. See <see cref="ShaderValue"/> for the ids.</summary>
    public bool Has(int value) => values.Contains(value);

    public bool Has(string value) => Has(ShaderValue.Id(value));

    static DrawState ReadState(string text)
    {
        var state = new DrawState();
        foreach (Match pragma in States().Matches(text))
        {
            foreach (Capture word in pragma.Groups["word"].Captures)
            {
                state = (pragma.Groups["subject"].Value, word.Value) switch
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
