namespace Packer;

/// <summary>An error in the content, with its file and line.</summary>
public sealed class SourceException(string file, int line, string message) : Exception(message)
{
    /// <summary>The format in which builds report errors, so that editors can open the line.</summary>
    public string ForBuild => $"{file}({Math.Max(line, 1)}): error CONTENT: {Message.ReplaceLineEndings(" ")}";
}
