using System.IO.Compression;

namespace Game.Tests;

/// <summary>Packs bytes the way servers send them and files hold them.</summary>
static class Zlib
{
    public static byte[] Pack(byte[] content)
    {
        var packed = new MemoryStream();
        using (var packing = new ZLibStream(packed, CompressionLevel.Fastest))
            packing.Write(content);
        return packed.ToArray();
    }
}
