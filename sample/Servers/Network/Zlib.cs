/*
 * Compresses bytes in memory into a zlib stream, preferring speed to size.
 */
using System.IO.Compression;
using Google.Protobuf;

namespace Servers;

/// <summary>Compresses maps and long lists for clients.</summary>
static class Zlib
{
    public static ByteString Pack(ReadOnlySpan<byte> content)
    {
        using var packed = new MemoryStream();
        // Disposing writes the stream's end, so it must happen before the buffer is copied.
        using (var zlib = new ZLibStream(packed, CompressionLevel.Fastest))
            zlib.Write(content);
        return ByteString.CopyFrom(packed.ToArray());
    }
}
