using System.Text;

namespace Game;

/// <summary>Removes byte order marks and comments at the start of text files.</summary>
public static class GString
{
    public static string? GetUTF8String(byte[]? buffer)
    {
        if (buffer == null)
            return null;
        int start = HasMark(buffer) ? 3 : 0;
        return Encoding.UTF8.GetString(buffer, start, buffer.Length - start);
    }

    /// <summary>Removes the byte order mark. The length stays the same, with zeros at the end.</summary>
    public static byte[]? RemoveBOM(byte[]? buffer) => buffer != null && HasMark(buffer) ? Shift(buffer, 3) : buffer;

    /// <summary>Removes the first line if it starts with "#". The length stays the same, with zeros at the end.</summary>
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
