namespace Packer;

/// <summary>The folder with all source files of the content.</summary>
public sealed class SourceFolder
{
    public SourceFolder(string path)
    {
        string root = Path.GetFullPath(path);
        Files = [.. Directory.EnumerateFiles(root, "*", SearchOption.AllDirectories)
            .Select(full => new SourceFile(Path.GetRelativePath(root, full).Replace('\\', '/'), full))
            .Where(file => !file.Path.Split('/').Any(part => part.StartsWith('.')))
            .Where(file => Path.GetExtension(file.Path) is not (".md" or ".jpg"))
            .OrderBy(file => file.Path, StringComparer.Ordinal)];
    }

    /// <summary>All files except hidden ones and documentation (*.md and *.jpg).</summary>
    public IReadOnlyList<SourceFile> Files { get; }

    /// <param name="folder">With "/" at the end, such as "Tables/".</param>
    /// <param name="extension">For example ".svg". An empty string includes all files.</param>
    public IEnumerable<SourceFile> In(string folder, string extension = "") =>
        Files.Where(file => file.Path.StartsWith(folder) && file.Path.EndsWith(extension, StringComparison.OrdinalIgnoreCase));
}
