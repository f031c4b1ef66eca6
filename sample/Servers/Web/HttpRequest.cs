using System.Net.Sockets;
using System.Text;

namespace Servers;

/// <summary>An HTTP request, as far as these servers need it.</summary>
/// <param name="Line">Method, target and version.</param>
/// <param name="Headers">By name, ignoring case.</param>
sealed record HttpRequest(string[] Line, IReadOnlyDictionary<string, string> Headers, byte[] Body)
{
    /// <summary>The maximum length, including headers. The client's requests are far shorter.</summary>
    const int MaxLength = 64 * 1024;

    /// <exception cref="InvalidDataException">It is no HTTP request, or too long.</exception>
    public static async Task<HttpRequest> Read(NetworkStream stream, CancellationToken cancellation)
    {
        var bytes = new byte[MaxLength];
        int length = 0;
        int headerLength;
        while ((headerLength = bytes.AsSpan(0, length).IndexOf("\r\n\r\n"u8)) < 0)
            await ReadMore();
        string[] lines = Encoding.Latin1.GetString(bytes, 0, headerLength).Split("\r\n");
        var headers = new Dictionary<string, string>(StringComparer.OrdinalIgnoreCase);
        foreach (string[] header in lines.Skip(1).Select(line => line.Split(':', 2)))
            headers[header[0]] = header[^1].Trim();

        int start = headerLength + "\r\n\r\n".Length;
        if (!uint.TryParse(headers.GetValueOrDefault("Content-Length", "0"), out uint body) || body > MaxLength - start)
            throw new InvalidDataException("The request is too long.");
        while (length < start + body)
            await ReadMore();
        return new HttpRequest(lines[0].Split(' '), headers, bytes[start..(start + (int)body)]);

        async Task ReadMore()
        {
            int count = await stream.ReadAsync(bytes.AsMemory(length), cancellation);
            length += count > 0 ? count : throw new InvalidDataException("The request is incomplete or too long.");
        }
    }
}
