namespace Engine.Graphics;

/// <summary>Replaces "#include NAME" lines in the source of shaders.</summary>
static class ShaderIncludes
{
    const string Directive = "#include ";

    public static IEnumerable<string> NamesIn(string text) => text.Split('\n').Where(IsInclude).Select(NameIn);

    /// <param name="find">Returns the source for a name.</param>
    public static string Resolve(string text, Func<string, string> find) =>
        string.Join('\n', text.Split('\n').Select(line => IsInclude(line) ? find(NameIn(line)) : line));

    static bool IsInclude(string line) => line.StartsWith(Directive, StringComparison.Ordinal);

    static string NameIn(string line) => line[Directive.Length..].Trim();
}
