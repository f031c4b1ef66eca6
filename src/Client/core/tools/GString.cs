using System.Text;

namespace Game;

/// <summary>Makes texts out of files that begin with a byte-order mark or a comment.</summary>
public static class GString
{
    public static string? GetUTF8String(byte[]? buffer)
    {
        if (buffer == null)
            return null;
        int start = HasMark(buffer) ? 3 : 0;
        return Encoding.UTF8.GetString(buffer, start, buffer.Length - start);
    }

    /// <summary>The same number of bytes, the mark gone from the start and zeros at the end.</summary>
    public static byte[]? RemoveBOM(byte[]? buffer) => buffer != null && HasMark(buffer) ? Shift(buffer, 3) : buffer;

    /// <summary>Takes away a first line that begins with "#" in the same way.</summary>
    public static byte[] Skipcomment(byte[] buffer)
    {
        if (buffer.Length == 0 || buffer[0] != '#')
            return buffer;
        int end = Array.IndexOf(buffer, (byte)'\n');
        return Shift(buffer, end < 0 ? buffer.Length : end + 1);
    }

    static bool HasMark(byte[] buffer) => buffer.Length > 3 && buffer.AsSpan().StartsWith(Encoding.UTF8.Preamble);

    static byte[] Shift(byte[] buffer, int by)
    {
        byte[] result = new byte[buffer.Length];
        buffer.AsSpan(by).CopyTo(result);
        return result;
    }
}
