using System.Security.Cryptography;

namespace Servers;

/// <summary>
/// Where installed clients fetch what has changed: it hands out the files that the packer made, with their version. All is read
/// when somebody asks for it.
/// </summary>
/// <param name="content">The packed folder.</param>
public sealed class UpdateService(string content) : JsonServer
{
    /// <summary>
    /// A folder of files that change more often, such as corrected tables. Its "gulpenFilelist.json" names those that all clients
    /// should have.
    /// </summary>
    public string? OnDemand { get; init; }

    /// <summary>The program itself, for clients older than "AppLocalVer.txt" says.</summary>
    public string? Package { get; init; }

    /// <summary>Who doesn't want the package can't play.</summary>
    public bool Forced { get; init; }

    /// <summary>What clients hear beside if they ask for the settings of their channel.</summary>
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
