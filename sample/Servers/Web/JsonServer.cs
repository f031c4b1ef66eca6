using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>An HTTP server on a free port of this machine. It responds with JSON or files.</summary>
public abstract class JsonServer : IDisposable
{
    readonly Dictionary<string, Func<JsonNode, object>> handlers = [];
    readonly CancellationTokenSource closing = new();
    TcpListener? listener;

    /// <summary>Only Cut, Delay, Corrupt and Silent have an effect here. Changes apply to new requests.</summary>
    public Faults Faults { get; set; } = new();

    /// <summary>Receives the path of each request before it is handled.</summary>
    public Action<string>? Watcher { get; set; }

    /// <summary>Without a slash at the end.</summary>
    public string Url { get; private set; } = "";

    /// <param name="port">0 for any free one.</param>
    public virtual void Start(int port = 0)
    {
        listener = new TcpListener(IPAddress.Loopback, port);
        listener.Start();
        Url = $"http://{listener.LocalEndpoint}";
        _ = ConnectionListener.Open(listener, client => Task.Run(() => Serve(client)));
    }

    public virtual void Dispose()
    {
        closing.Cancel();
        listener?.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Handles JSON that is posted to a path.</summary>
    protected void On(string path, Func<JsonNode, object> respond) => handlers["POST " + path] = respond;

    protected void OnGet(string path, Func<object> respond) => handlers["GET " + path] = _ => respond();

    /// <returns>The file at a path that has no handler; null if there is none.</returns>
    protected virtual byte[]? Find(string path) => null;

    async Task Serve(Socket client)
    {
        try
        {
            await using var stream = new NetworkStream(client, ownsSocket: true);
            var request = await HttpRequest.Read(stream, closing.Token);
            var (status, headers, body) = Respond(request);

            var faults = Faults; // The watcher may have set them for this request.
            await Task.Delay(faults.Silent ? Timeout.Infinite : faults.Delay, closing.Token);
            if (faults.Corrupt != null)
                body.AsSpan().Reverse();
            await stream.WriteAsync(Encoding.ASCII.GetBytes(
                $"HTTP/1.1 {(int)status} {status}\r\nConnection: close\r\nContent-Length: {body.Length}\r\n{headers}\r\n"), closing.Token);
            await stream.WriteAsync(body.AsMemory(0, Math.Min(faults.Cut ?? body.Length, body.Length)), closing.Token);
        }
        catch (Exception e) when (e is IOException or InvalidDataException or OperationCanceledException)
        {
            // The client has disconnected or sent no valid request, or the server closes.
        }
    }

    (HttpStatusCode Status, string Headers, byte[] Body) Respond(HttpRequest request)
    {
        // Another host in the request means that a malicious web page sends it, see "DNS rebinding".
        if (request.Line is not [var method, ['/', ..] target, _] || !Uri.TryCreate(Url + target, UriKind.Absolute, out var address)
            || request.Headers.GetValueOrDefault("Host")?.Split(':')[0] is not { } host || (host != address.Host && host != "localhost"))
            return (HttpStatusCode.BadRequest, "", []);
        string path = address.AbsolutePath;
        Watcher?.Invoke(path);
        try
        {
            if (handlers.TryGetValue($"{method} {path}", out var respond))
            {
                var content = JsonNode.Parse(request.Body.Length == 0 ? "{}"u8 : request.Body) ?? throw new JsonException("The body is null.");
                return (HttpStatusCode.OK, "Content-Type: application/json\r\n", JsonSerializer.SerializeToUtf8Bytes(respond(content)));
            }
            return method == "GET" && Find(Uri.UnescapeDataString(path)) is { } file
                ? FileResponse(file, request.Headers.GetValueOrDefault("Range")) : (HttpStatusCode.NotFound, "", []);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException or ArgumentException)
        {
            Console.Error.WriteLine($"Invalid request to {address}: {e.Message}");
            return (HttpStatusCode.BadRequest, "", []);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"Error in a request to {address}: {e}");
            return (HttpStatusCode.InternalServerError, "", []);
        }
    }

    /// <summary>Responds with a file, or with the rest of it to continue an interrupted download.</summary>
    /// <param name="range">Such as "bytes=500-". Null for the whole file.</param>
    static (HttpStatusCode Status, string Headers, byte[] Body) FileResponse(byte[] file, string? range)
    {
        if (range is not ['b', 'y', 't', 'e', 's', '=', .. var start, '-'] || !uint.TryParse(start, out uint from) || from >= file.Length)
            return (HttpStatusCode.OK, "", file);
        return (HttpStatusCode.PartialContent, $"Content-Range: bytes {from}-{file.Length - 1}/{file.Length}\r\n", file[(int)from..]);
    }
}
