using Engine;

namespace Game;

/// <summary>Reads packaged files.</summary>
[NotReplaceable]
public static class StreamingAssetReader
{
    public static bool Exist(string path) =>
        File.Exists(Folders.Inside(ResourceModuleConfig.StreamingAssetRootPath, path));

    /// <param name="destination">An address with room for <see cref="BytesReader.MAX_BYTES_LENGTH"/>.</param>
    /// <returns>The number of bytes, or 0 if the file can't be read.</returns>
    public static unsafe int ReadBytes(string path, nint destination)
    {
        var buffer = new Span<byte>((void*)destination, BytesReader.MAX_BYTES_LENGTH);
        return Read(ResourceModuleConfig.StreamingAssetRootPath, path, buffer) ?? 0;
    }

    /// <summary>Returns null if there is no such file, and 0 if it can't be read.</summary>
    internal static int? Read(string folder, string path, Span<byte> buffer)
    {
        string? full = Folders.Inside(folder, path);
        if (full == null)
        {
            Log.Error($"\"{path}\" leads out of the folder of files");
            return 0;
        }
        if (!File.Exists(full))
            return null;
        try
        {
            using var file = File.OpenRead(full);
            if (file.Length <= buffer.Length)
                return file.ReadAtLeast(buffer[..(int)file.Length], (int)file.Length);
            Log.Error($"{full} has {file.Length} bytes; files above {buffer.Length} aren't read");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{full} can't be read: {e.Message}");
        }
        return 0;
    }
}
