using System.Security.Cryptography;

namespace Game;

/// <summary>The package of the community's panel: files in a folder, and a list of them.</summary>
[NotReplaceable]
public static class PanelFiles
{
    /// <summary>Names all others but the two below, as <see cref="ReadList"/> reads them.</summary>
    public const string List = "files.txt";

    public const string Version = "version.txt";

    /// <summary>Differs with each package.</summary>
    public const string Marker = "uniq.txt";

    /// <summary>Where they are delivered.</summary>
    public const string Packaged = "ZorvathSDKRes/";

    /// <summary>Each line has a name, a tab and an MD5 digest; others say nothing.</summary>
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
