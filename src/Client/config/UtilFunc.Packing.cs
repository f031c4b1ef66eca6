using System.IO.Compression;
using System.Runtime.InteropServices;
using Engine;
using Google.Protobuf;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>Limits the size, because the data may be malicious.</summary>
    const int MaxUnpackedBytes = 6 * 1024 * 1024;

    /// <summary>Compresses integers with gzip, in little-endian order.</summary>
    public static ByteString CompressBytes(int[] numbers)
    {
        using var packed = new MemoryStream();
        using (var gzip = new GZipStream(packed, CompressionLevel.Optimal))
            gzip.Write(MemoryMarshal.AsBytes(numbers.AsSpan()));
        return ByteString.CopyFrom(packed.ToArray());
    }

    /// <summary>Returns null if the list is empty or too large.</summary>
    public static int[]? DecompressBytes(ByteString bytes)
    {
        using var gzip = new GZipStream(new MemoryStream(bytes.ToByteArray()), CompressionMode.Decompress);
        byte[]? content = Decompression.ReadStream(gzip, MaxUnpackedBytes);
        if (content == null)
            Log.Error($"A packed list of numbers holds more than {MaxUnpackedBytes} bytes; it is ignored");
        return content is { Length: > 0 } ? MemoryMarshal.Cast<byte, int>(content).ToArray() : null;
    }
}
