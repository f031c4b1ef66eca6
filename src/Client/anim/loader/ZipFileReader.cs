namespace Game;

/// <summary>Opens the files of animations, each in the folder of its asset.</summary>
[ForScripts]
public static class ZipFileReader
{
    const int BlockSize = 8;

    /// <summary>Where each byte of a block goes.</summary>
    static readonly byte[] places = [5, 2, 7, 0, 3, 6, 1, 4];

    static readonly byte[] masks = [0x5b, 0xc2, 0x17, 0x9e, 0x64, 0xa9, 0x3d, 0xf0];

    /// <summary>Null when there is none.</summary>
    /// <param name="entry">"anim.bin" or "build.bin"; the file itself ends in ".bytes".</param>
    internal static JAnimFileItem? OpenBinaryReader(string directory, string entry)
    {
        string path = PathOf(directory, entry);
        BytesReader.ReadBytesFile(path, out int length, isAsync: false, "", null, isPrior: false);
        return length > 0 ? new JAnimFileItem(path, BytesReader.Bytes, length) : null;
    }

    /// <param name="callback">Gets the name, the file's full path and how many bytes were read.</param>
    /// <param name="prior">Goes before all that aren't.</param>
    /// <returns>What the read is cancelled by.</returns>
    internal static string OpenAsyncBinaryReader(
        string name, string directory, string entry, Action<string, string, int> callback, bool prior) =>
        BytesReader.ReadBytesFile(PathOf(directory, entry), out _, isAsync: true, name, callback, prior);

    /// <summary>The file whose bytes have just arrived; null when there is none.</summary>
    internal static JAnimFileItem? OpenBinaryCallback(string path, int length) =>
        length > 0 ? new JAnimFileItem(path, BytesReader.AsyncBytes, length) : null;

    /// <summary>For scripts: makes bytes unreadable, unless they are a packed archive. Scripts get them as a second result.</summary>
    /// <param name="length">0 is all of them.</param>
    /// <returns>Whether they were changed.</returns>
    public static bool EncryptDYN(ref byte[] bytes, int length)
    {
        length = length == 0 ? bytes.Length : length;
        if (length > 0 && bytes[0] == 'P' || length > 1 && bytes[1] == 'K')
            return false;
        Span<byte> block = stackalloc byte[BlockSize];

        // The last byte stays, and so does the block that it ends.
        for (int start = 0; start + BlockSize < length; start += BlockSize)
        {
            bytes.AsSpan(start, BlockSize).CopyTo(block);
            for (int i = 0; i < BlockSize; i++)
                bytes[start + places[i]] = (byte)(block[i] ^ masks[i]);
        }
        return true;
    }

    internal static string PathOf(string directory, string entry) => $"{directory}/{entry.Replace(".bin", "")}.bytes";
}
