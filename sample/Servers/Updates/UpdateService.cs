namespace Servers;

/// <summary>
/// Where installed clients fetch what has changed: it hands out the files that the packer made, with their list and version.
/// </summary>
/// <param name="content">The packed folder, as it is now and whenever somebody asks.</param>
public sealed class UpdateService : JsonServer
{
    const string Files = "/files/";

    readonly string content;

    public UpdateService(string content)
    {
        this.content = Path.GetFullPath(content);
        OnGet("/version", () => new { App = Version("AppLocalVer.txt"), Resources = Version("resource_version.txt") });
    }

    protected override byte[]? Find(string path)
    {
        if (!path.StartsWith(Files, StringComparison.Ordinal))
            return null;
        string file = Path.GetFullPath(Path.Combine(content, path[Files.Length..]));
        return file.StartsWith(content + Path.DirectorySeparatorChar, StringComparison.Ordinal) && File.Exists(file)
            ? File.ReadAllBytes(file)
            : null;
    }

    string Version(string file) => File.ReadAllText(Path.Combine(content, file)).Trim();
}
