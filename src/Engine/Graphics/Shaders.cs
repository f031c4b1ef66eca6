using System.Reflection;

namespace Engine.Graphics;

/// <summary>
/// Loads shaders by name. The file "NAME.glsl" is the fragment shader, and "NAME.vertex.glsl" the vertex shader. If that is
/// missing, "Vertex.glsl" is used. "Fragment.glsl" is inserted before all fragment shaders, and "Place.glsl" before all
/// vertex shaders. Files can include others with a line "#include NAME".
/// </summary>
public static class Shaders
{
    static readonly Dictionary<string, Shader> cache = [];
    static readonly List<Func<string, string?>> sources = [Embedded(typeof(Shaders).Assembly)];

    /// <summary>Adds a source of shader files. The latest one has priority.</summary>
    /// <param name="read">Returns the content of a file, or null if it doesn't exist.</param>
    public static void AddSource(Func<string, string?> read)
    {
        sources.Insert(0, read);

        // Shaders that were missing may be available now.
        cache.Clear();
    }

    /// <summary>Reads shader files from the resources "shaders/FILE" of an assembly.</summary>
    public static Func<string, string?> Embedded(Assembly assembly) => file =>
    {
        using var stream = assembly.GetManifestResourceStream("shaders/" + file);
        return stream == null ? null : new StreamReader(stream).ReadToEnd();
    };

    /// <summary>Finds shaders that aren't files, for example in bundles. Returns null if there is no such shader.</summary>
    public static Func<string, Shader?>? FindElsewhere { get; set; }

    public static bool Exists(string name) => cache.ContainsKey(name) || Read(name + ".glsl") != null;

    /// <summary>If the shader is missing, this logs an error and returns a conspicuous replacement.</summary>
    public static Shader Find(string name)
    {
        if (cache.TryGetValue(name, out var shader))
            return shader;
        string? text = Read(name + ".glsl");
        if (text == null && FindElsewhere?.Invoke(name) is { } found)
            return found;
        if (text == null)
        {
            Log.Error($"There is no shader \"{name}\"");
            text = Read("Missing.glsl")!;
        }
        return cache[name] = Make(name, text, Read(name + ".vertex.glsl"));
    }

    /// <param name="text">The fragment shader without the common beginning.</param>
    /// <param name="vertex">The vertex shader without the common beginning. Null means the default one.</param>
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
