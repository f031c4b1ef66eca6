using System.Globalization;
using System.Net.Sockets;
using System.Text;

namespace Servers;

/// <summary>What somebody asks over HTTP, as far as these servers need to know it.</summary>
/// <param name="Line">The verb, the target, and the version.</param>
/// <param name="Headers">By their names, however they are written.</param>
sealed record HttpRequest(string[] Line, IReadOnlyDictionary<string, string> Headers, byte[] Body)
{
    /// <summary>What clients ask is far shorter, with all that belongs to it.</summary>
    const int MaxLength = 64 * 1024;

    /// <exception cref="InvalidDataException">That is no question, or too long a one.</exception>
    public static async Task<HttpRequest> Read(NetworkStream stream, CancellationToken end)
    {
        var bytes = new byte[MaxLength];
        int length = 0;
        int head;
        while ((head = bytes.AsSpan(0, length).IndexOf("\r\n\r\n"u8)) < 0)
            length += await ReadOn();
        string[] lines = Encoding.Latin1.GetString(bytes, 0, head).Split("\r\n");
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (string[] header in lines.Skip(1).Select(line => line.Split(':', 2)))
            headers[header[0]] = header[^1].Trim();

        int start = head + 4;
        if (headers.ContainsKey("Transfer-Encoding"))
            return new HttpRequest(lines[0].Split(' '), headers, await ReadPieces());
        if (!uint.TryParse(headers.GetValueOrDefault("Content-Length", "0"), out uint body) || body > MaxLength - start)
            throw new InvalidDataException("Nobody reads so much");
        while (length < start + body)
            length += await ReadOn();
        return new HttpRequest(lines[0].Split(' '), headers, bytes[start..(start + (int)body)]);

        // Who doesn't know the length yet says that of each piece before it, in hexadecimal. The last one is empty.
        async Task<byte[]> ReadPieces()
        {
            using var whole = new MemoryStream();
            for (int at = start; ;)
            {
                int line;
                while ((line = bytes.AsSpan(at, length - at).IndexOf("\r\n"u8)) < 0)
                    length += await ReadOn();
                if (!uint.TryParse(Encoding.Latin1.GetString(bytes, at, line), NumberStyles.HexNumber, null, out uint piece) || piece > MaxLength)
                    throw new InvalidDataException("Nobody reads such a piece");
                at += line + 2;
                while (length < at + piece + 2)
                    length += await ReadOn();
                if (piece == 0)
                    return whole.ToArray();
                whole.Write(bytes, at, (int)piece);
                at += (int)piece + 2;
            }
        }

        async Task<int> ReadOn() => await stream.ReadAsync(bytes.AsMemory(length), end) is > 0 and var count
            ? count : throw new InvalidDataException("A question has no end");
    }
}
