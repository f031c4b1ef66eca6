using System.Security.Cryptography;

namespace Game;

/// <summary>All files of the game's content at one version.</summary>
[NotReplaceable]
public sealed class FileList
{
    /// <summary>That of the package: it ends as pictures do, so that stores leave it as it is.</summary>
    public const string Packaged = "filelist.json.png";

    /// <summary>Holds the version alone.</summary>
    public const string VersionFile = "resource_version.txt";

    /// <summary>Packaged alone: that of the program.</summary>
    public const string ProgramVersionFile = "AppLocalVer.txt";

    public string Version { get; set; } = "";

    /// <summary>By their names below the content's folder.</summary>
    public Dictionary<string, FileEntry> Files { get; set; } = [];
}

/// <param name="Sha256">In small hexadecimal digits.</param>
public sealed record FileEntry(long Size, string Sha256)
{
    public static FileEntry Of(byte[] file) => new(file.Length, Convert.ToHexStringLower(SHA256.HashData(file)));
}
