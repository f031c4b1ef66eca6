namespace Game;

/// <summary>Opens the files of animations, each in the folder of its asset.</summary>
public static class ZipFileReader
{
    /// <summary>Null when there is none.</summary>
    /// <param name="entry">"anim.bin" or "build.bin"; the file itself ends in ".bytes".</param>
    public static JAnimFileItem? OpenBinaryReader(string directory, string entry)
    {
        string path = PathOf(directory, entry);
        BytesReader.ReadBytesFile(path, out int length, isAsync: false, "", null, isPrior: false);
        return length > 0 ? new JAnimFileItem(path, BytesReader.Bytes, length) : null;
    }

    /// <param name="callback">Gets the name, the file's full path and how many bytes were read.</param>
    /// <param name="prior">Goes before all that aren't.</param>
    /// <returns>What the read is cancelled by.</returns>
    public static string OpenAsyncBinaryReader(
        string name, string directory, string entry, Action<string, string, int> callback, bool prior) =>
        BytesReader.ReadBytesFile(PathOf(directory, entry), out _, isAsync: true, name, callback, prior);

    /// <summary>The file whose bytes have just arrived; null when there is none.</summary>
    public static JAnimFileItem? OpenBinaryCallback(string path, int length) =>
        length > 0 ? new JAnimFileItem(path, BytesReader.AsyncBytes, length) : null;

    internal static string PathOf(string directory, string entry) => $"{directory}/{entry.Replace(".bin", "")}.bytes";
}
