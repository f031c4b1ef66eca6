namespace Packer;

/// <summary>Something in the content is wrong; whoever edits it is told where.</summary>
public sealed class SourceException(string file, int line, string message) : Exception(message)
{
    /// <summary>In the form that the build, and editors through it, understand.</summary>
    public string ForBuild => $"{file}({Math.Max(line, 1)}): error CONTENT: {Message.ReplaceLineEndings(" ")}";
}
