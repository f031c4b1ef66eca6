using System.Net.Sockets;
using System.Text;

namespace Servers;

/// <summary>What somebody asks over HTTP, as far as these servers need to know it.</summary>
/// <param name="Line">The verb, the target, and the version.</param>
/// <param name="Headers">By their names, however they are written.</param>
sealed record Question(string[] Line, IReadOnlyDictionary<string, string> Headers, byte[] Body)
{
    /// <summary>What clients ask is far shorter, with all that belongs to it.</summary>
    const int Longest = 64 * 1024;

    /// <exception cref="InvalidDataException">That is no question, or too long a one.</exception>
    public static async Task<Question> Read(NetworkStream stream, CancellationToken end)
    {
        var bytes = new byte[Longest];
        int length = 0;
        int head;
        while ((head = bytes.AsSpan(0, length).IndexOf("\r\n\r\n"u8)) < 0)
            length += await ReadOn();
        string[] lines = Encoding.Latin1.GetString(bytes, 0, head).Split("\r\n");
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (string[] header in lines.Skip(1).Select(line => line.Split(':', 2)))
            headers[header[0]] = header[^1].Trim();

        int start = head + 4;
        if (!uint.TryParse(headers.GetValueOrDefault("Content-Length", "0"), out uint body) || body > Longest - start)
            throw new InvalidDataException("Nobody reads so much");
        while (length < start + body)
            length += await ReadOn();
        return new Question(lines[0].Split(' '), headers, bytes[start..(start + (int)body)]);

        async Task<int> ReadOn() => await stream.ReadAsync(bytes.AsMemory(length), end) is > 0 and var count
            ? count : throw new InvalidDataException("A question has no end");
    }
}
