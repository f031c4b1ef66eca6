using System.Security.Cryptography;

namespace Servers;

/// <summary>Serves updates to installed clients: the packed files and their version.</summary>
/// <param name="content">The packed folder. Its files are read at each request.</param>
public sealed class UpdateService(string content) : JsonServer
{
    /// <summary>
    /// A folder of files that change more often, such as corrected tables. Its "gulpenFilelist.json" lists the ones that all clients need.
    /// </summary>
    public string? OnDemand { get; init; }

    /// <summary>The program itself, for clients older than the version in "AppLocalVer.txt".</summary>
    public string? Package { get; init; }

    /// <summary>Whether players must install the package before they can play.</summary>
    public bool Forced { get; init; }

    /// <summary>The settings of the client's distribution channel, if there are any.</summary>
    public object? Channel { get; init; }

    public override void Start(int port = 0)
    {
        OnGet("/version", () => new
        {
            App = Version("AppLocalVer.txt"),
            Resources = Version("resource_version.txt"),
            Package = Package == null ? null : Describe(Package),
            Forced,
            Channel,
        });
        OnGet("/ondemand", () => new { Files = ListOnDemand() });
        base.Start(port);
    }

    protected override byte[]? Find(string path) => path.Split('/', 3) switch
    {
        ["", "files", var name] => Read(content, name),
        ["", "ondemand", var name] when OnDemand != null => Read(OnDemand, name),
        ["", "package"] when Package != null => File.ReadAllBytes(Package),
        _ => null,
    };

    static byte[]? Read(string folder, string name)
    {
        string file = Path.GetFullPath(Path.Combine(folder, name));
        bool inside = file.StartsWith(Path.GetFullPath(folder) + Path.DirectorySeparatorChar, StringComparison.Ordinal);
        return inside && File.Exists(file) ? File.ReadAllBytes(file) : null;
    }

    static object Describe(string file)
    {
        byte[] bytes = File.ReadAllBytes(file);
        return new { Size = bytes.Length, Sha256 = Convert.ToHexStringLower(SHA256.HashData(bytes)) };
    }

    Dictionary<string, object> ListOnDemand() => OnDemand == null ? [] : Directory
        .EnumerateFiles(OnDemand, "*", SearchOption.AllDirectories)
        .ToDictionary(file => Path.GetRelativePath(OnDemand, file).Replace('\\', '/'), Describe);

    string Version(string file) => File.ReadAllText(Path.Combine(content, file)).Trim();
}
