using System.Security.Cryptography;

namespace Game;

/// <summary>The files of a version of the game's content.</summary>
[NotReplaceable]
public sealed class FileList
{
    /// <summary>The list in the package. It is named like an image, so that app stores don't compress it.</summary>
    public const string Packaged = "filelist.json.png";

    /// <summary>Contains only the version of the content.</summary>
    public const string VersionFile = "resource_version.txt";

    /// <summary>Contains the version of the program. It is never downloaded.</summary>
    public const string ProgramVersionFile = "AppLocalVer.txt";

    public string Version { get; set; } = "";

    /// <summary>The files by their paths in the content folder.</summary>
    public Dictionary<string, FileEntry> Files { get; set; } = [];
}

/// <param name="Sha256">In lowercase hexadecimal digits.</param>
public sealed record FileEntry(long Size, string Sha256)
{
    public static FileEntry Of(byte[] file) => new(file.Length, Convert.ToHexStringLower(SHA256.HashData(file)));
}
