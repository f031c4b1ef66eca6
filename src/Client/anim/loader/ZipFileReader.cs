namespace Game;

/// <summary>Opens animation files, which aren't zip files despite the name. Each asset has a folder.</summary>
[ForScripts]
public static class ZipFileReader
{
    const int BlockSize = 8;

    /// <summary>The new index of each byte in a block.</summary>
    static readonly byte[] newIndices = [5, 2, 7, 0, 3, 6, 1, 4];

    static readonly byte[] masks = [0x5b, 0xc2, 0x17, 0x9e, 0x64, 0xa9, 0x3d, 0xf0];

    /// <summary>Null if the file doesn't exist.</summary>
    /// <param name="entry">"anim.bin" or "build.bin". The file itself ends with ".bytes".</param>
    internal static JAnimFileItem? OpenBinaryReader(string directory, string entry)
    {
        string path = PathOf(directory, entry);
        BytesReader.ReadBytesFile(path, out int length, isAsync: false, name: "", callback: null, isPrior: false);
        return length > 0 ? new JAnimFileItem(path, BytesReader.Bytes, length) : null;
    }

    /// <param name="callback">Called with the name, the full path and the number of bytes.</param>
    /// <param name="prior">Whether to read this file before all files without priority.</param>
    /// <returns>The path that cancels the request.</returns>
    internal static string OpenAsyncBinaryReader(
        string name, string directory, string entry, Action<string, string, int> callback, bool prior) =>
        BytesReader.ReadBytesFile(PathOf(directory, entry), out _, isAsync: true, name, callback, prior);

    /// <summary>The file that has just been read. Null if it doesn't exist.</summary>
    internal static JAnimFileItem? OpenBinaryCallback(string path, int length) =>
        length > 0 ? new JAnimFileItem(path, BytesReader.AsyncBytes, length) : null;

    /// <summary>For scripts: obfuscates bytes, unless they are a zip file. In Lua, the second result contains the bytes.</summary>
    /// <param name="length">0 for all bytes.</param>
    /// <returns>Whether the bytes were changed.</returns>
    public static bool EncryptDYN(ref byte[] bytes, int length)
    {
        length = length == 0 ? bytes.Length : length;
        if (length > 0 && bytes[0] == 'P' || length > 1 && bytes[1] == 'K')
            return false;
        Span<byte> block = stackalloc byte[BlockSize];

        // The last byte never changes, nor does a block that ends with it.
        for (int start = 0; start + BlockSize < length; start += BlockSize)
        {
            bytes.AsSpan(start, BlockSize).CopyTo(block);
            for (int i = 0; i < BlockSize; i++)
                bytes[start + newIndices[i]] = (byte)(block[i] ^ masks[i]);
        }
        return true;
    }

    internal static string PathOf(string directory, string entry) => $"{directory}/{entry.Replace(".bin", "")}.bytes";
}
