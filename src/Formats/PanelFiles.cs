using System.Security.Cryptography;

namespace Game;

/// <summary>The files of the community panel's package.</summary>
[NotReplaceable]
public static class PanelFiles
{
    /// <summary>Lists all other files except the two below.</summary>
    public const string List = "files.txt";

    public const string Version = "version.txt";

    /// <summary>Different in each package.</summary>
    public const string Marker = "uniq.txt";

    /// <summary>The folder of the packaged files.</summary>
    public const string Packaged = "ZorvathSDKRes/";

    /// <summary>Each line has a name, a tab and an MD5 hash. Other lines are ignored.</summary>
    public static IEnumerable<(string Name, string Digest)> ReadList(string text)
    {
        foreach (string line in text.Split('\n', StringSplitOptions.TrimEntries))
        {
            if (line.Split('\t') is [var name, var digest])
                yield return (name, digest);
        }
    }

    public static string WriteList(IEnumerable<(string Name, string Digest)> files) =>
        string.Concat(files.Select(file => $"{file.Name}\t{file.Digest}\n"));

    public static string DigestOf(ReadOnlySpan<byte> content) => Convert.ToHexStringLower(MD5.HashData(content));
}
