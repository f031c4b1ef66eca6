namespace Engine.Graphics;

/// <summary>Lines "#include NAME" in the text of a shader, which stand for other texts.</summary>
static class ShaderIncludes
{
    const string Mark = "#include ";

    public static IEnumerable<string> NamesIn(string text) => text.Split('\n').Where(IsInclude).Select(NameIn);

    /// <param name="find">Gives the text for a name.</param>
    public static string Resolve(string text, Func<string, string> find) =>
        string.Join('\n', text.Split('\n').Select(line => IsInclude(line) ? find(NameIn(line)) : line));

    static bool IsInclude(string line) => line.StartsWith(Mark, StringComparison.Ordinal);

    static string NameIn(string line) => line[Mark.Length..].Trim();
}
