using System.IO.Compression;

namespace Game.Tests;

/// <summary>Compresses bytes in the format that servers and files use.</summary>
static class Zlib
{
    public static byte[] Pack(byte[] content)
    {
        var compressed = new MemoryStream();
        using (var stream = new ZLibStream(compressed, CompressionLevel.Fastest))
            stream.Write(content);
        return compressed.ToArray();
    }
}
