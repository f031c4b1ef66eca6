using System.Reflection;

namespace Engine.Graphics;

/// <summary>
/// Finds shaders by name. Each is a readable file "NAME.glsl" with the fragment stage; "Fragment.glsl" goes before it.
/// "Vertex.glsl" places its vertices unless "NAME.vertex.glsl" does; "Place.glsl" goes before both. A line "#include NAME"
/// puts another file there.
/// </summary>
public static class Shaders
{
    static readonly Dictionary<string, Shader> known = [];
    static readonly List<Func<string, string?>> sources = [Embedded(typeof(Shaders).Assembly)];

    /// <summary>Adds a place to look for shader files; the latest is asked first.</summary>
    /// <param name="read">Gives the text of a file, or null when it isn't there.</param>
    public static void AddSource(Func<string, string?> read)
    {
        sources.Insert(0, read);

        // What was missing may be there now.
        known.Clear();
    }

    /// <summary>Shader files that an assembly carries as resources "shaders/FILE".</summary>
    public static Func<string, string?> Embedded(Assembly assembly) => file =>
    {
        using var stream = assembly.GetManifestResourceStream("shaders/" + file);
        return stream == null ? null : new StreamReader(stream).ReadToEnd();
    };

    /// <summary>Asked for names that no file has, such as those of shaders in bundles; null when it doesn't know them.</summary>
    public static Func<string, Shader?>? FindElsewhere { get; set; }

    public static bool Exists(string name) => known.ContainsKey(name) || Read(name + ".glsl") != null;

    /// <summary>An unknown name is an error in the log and gives a shader in a glaring colour.</summary>
    public static Shader Find(string name)
    {
        if (known.TryGetValue(name, out var shader))
            return shader;
        string? text = Read(name + ".glsl");
        if (text == null && FindElsewhere?.Invoke(name) is { } found)
            return found;
        if (text == null)
        {
            Log.Error($"There is no shader \"{name}\"");
            text = Read("Missing.glsl")!;
        }
        return known[name] = Make(name, text, Read(name + ".vertex.glsl"));
    }

    /// <param name="text">The fragment stage without its usual beginning.</param>
    /// <param name="vertex">The vertex stage, likewise; null places the vertices as usual.</param>
    public static Shader Make(string name, string text, string? vertex = null) =>
        new(name, Read("Place.glsl") + (vertex ?? Read("Vertex.glsl")), Read("Fragment.glsl") + text);

    static string? Read(string file)
    {
        string? text = null;
        foreach (var read in sources)
        {
            text = read(file);
            if (text != null)
                break;
        }
        return text == null
            ? null
            : ShaderIncludes.Resolve(text, name => Read(name + ".glsl") ?? $"#error {name} is missing");
    }
}
