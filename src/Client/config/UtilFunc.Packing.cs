using System.IO.Compression;
using System.Runtime.InteropServices;
using Engine;
using Google.Protobuf;

namespace Game;

public static partial class UtilFunc
{
    /// <summary>Packed lists come from outside; no sound one is larger.</summary>
    const int MostUnpackedBytes = 6 * 1024 * 1024;

    /// <summary>Packs whole numbers as gzip, four bytes each, the lowest first.</summary>
    public static ByteString CompressBytes(int[] numbers)
    {
        using var packed = new MemoryStream();
        using (var gzip = new GZipStream(packed, CompressionLevel.Optimal))
            gzip.Write(MemoryMarshal.AsBytes(numbers.AsSpan()));
        return ByteString.CopyFrom(packed.ToArray());
    }

    /// <summary>None when nothing was in it, or more than there should be.</summary>
    public static int[]? DecompressBytes(ByteString bytes)
    {
        using var gzip = new GZipStream(new MemoryStream(bytes.ToByteArray()), CompressionMode.Decompress);
        byte[]? content = Inflating.Read(gzip, MostUnpackedBytes);
        if (content == null)
            Log.Error($"A packed list of numbers holds more than {MostUnpackedBytes} bytes; it is not read");
        return content is { Length: > 0 } ? MemoryMarshal.Cast<byte, int>(content).ToArray() : null;
    }
}
