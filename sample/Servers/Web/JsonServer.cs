using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>Answers in JSON, or with files, at paths of a free port of this machine.</summary>
public abstract class JsonServer : IDisposable
{
    /// <summary>So much of an answer is sent at a time.</summary>
    const int Piece = 64 * 1024;

    readonly Dictionary<string, Func<JsonNode, IPAddress, Task<object>>> handlers = [];
    readonly CancellationTokenSource end = new();
    TcpListener? listener;

    /// <summary>Cut, delay, corrupt and silent; for requests that come from now on.</summary>
    public Faults Faults { get; set; } = new();

    /// <summary>How long a client may take to ask, and to read each piece of the answer.</summary>
    public TimeSpan ClientTimeout { get; set; } = TimeSpan.FromSeconds(10);

    /// <summary>Told of the path of each request before it is answered.</summary>
    public Action<string>? Watcher { get; set; }

    /// <summary>Without a slash at its end.</summary>
    public string Url { get; private set; } = "";

    /// <param name="port">0 takes any free one.</param>
    public virtual void Start(int port = 0)
    {
        listener = new TcpListener(IPAddress.Loopback, port);
        listener.Start();
        Url = $"http://{listener.LocalEndpoint}";
        _ = ConnectionListener.Open(listener, client => Task.Run(() => Serve(client)));
    }

    public virtual void Dispose()
    {
        end.Cancel();
        listener?.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Answers JSON that is posted.</summary>
    protected void On(string path, Func<JsonNode, object> answer) => On(path, (asked, _) => Task.FromResult(answer(asked)));

    /// <param name="answer">Takes its time, and hears from where it is asked.</param>
    protected void On(string path, Func<JsonNode, IPAddress, Task<object>> answer) => handlers["POST " + path] = answer;

    protected void OnGet(string path, Func<object> answer) => handlers["GET " + path] = (_, _) => Task.FromResult(answer());

    /// <returns>The file at a path that nothing else answers, or null.</returns>
    protected virtual byte[]? Find(string path) => null;

    /// <summary>One question, and its answer. Who doesn't come to an end with it keeps nobody else waiting.</summary>
    async Task Serve(Socket client)
    {
        using var _ = client;
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
        limit.CancelAfter(ClientTimeout);
        try
        {
            await using var stream = new NetworkStream(client);
            var request = await HttpRequest.Read(stream, limit.Token);
            var (status, headers, body) = await Answer(request, ((IPEndPoint)client.RemoteEndPoint!).Address);

            // Whoever watches may just have set them for this one.
            var faults = Faults;
            await Task.Delay(faults.Silent ? Timeout.Infinite : faults.Delay, end.Token);
            if (faults.Corrupt != null)
                body.AsSpan().Reverse();
            using var reading = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
            reading.CancelAfter(ClientTimeout);
            await stream.WriteAsync(Encoding.ASCII.GetBytes(
                $"HTTP/1.1 {(int)status} {status}\r\nConnection: close\r\nContent-Length: {body.Length}\r\n{headers}\r\n"), reading.Token);
            int length = Math.Min(faults.Cut ?? body.Length, body.Length);
            for (int at = 0; at < length; at += Piece)
            {
                reading.CancelAfter(ClientTimeout);
                await stream.WriteAsync(body.AsMemory(at, Math.Min(Piece, length - at)), reading.Token);
            }
        }
        catch (Exception e) when (e is IOException or InvalidDataException or ObjectDisposedException or OperationCanceledException)
        {
            // Nobody waits for an answer, or there is nothing to be answered.
        }
    }

    async Task<(HttpStatusCode Status, string Headers, byte[] Body)> Answer(HttpRequest request, IPAddress from)
    {
        // What belongs to other hosts comes from web pages that try what they find on this machine.
        if (request.Line is not [var verb, ['/', ..] target, _] || !Uri.TryCreate(Url + target, UriKind.Absolute, out var address)
            || request.Headers.GetValueOrDefault("Host")?.Split(':')[0] != address.Host)
            return (HttpStatusCode.BadRequest, "", []);
        string path = address.AbsolutePath;
        Watcher?.Invoke(path);
        try
        {
            if (handlers.TryGetValue($"{verb} {path}", out var handle))
            {
                var asked = JsonNode.Parse(request.Body.Length == 0 ? "{}"u8 : request.Body) ?? throw new JsonException("The question is empty");
                return (HttpStatusCode.OK, "Content-Type: application/json\r\n", JsonSerializer.SerializeToUtf8Bytes(await handle(asked, from)));
            }
            return verb == "GET" && Find(Uri.UnescapeDataString(path)) is { } file
                ? Rest(file, request.Headers.GetValueOrDefault("Range")) : (HttpStatusCode.NotFound, "", []);
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException or ArgumentException)
        {
            Console.Error.WriteLine($"{address}: {e.Message}");
            return (HttpStatusCode.BadRequest, "", []);
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"{address}: {e}");
            return (HttpStatusCode.InternalServerError, "", []);
        }
    }

    /// <summary>Who has the beginning already asks for what comes after it.</summary>
    static (HttpStatusCode Status, string Headers, byte[] Body) Rest(byte[] file, string? range)
    {
        if (range is not ['b', 'y', 't', 'e', 's', '=', .. var start, '-'] || !uint.TryParse(start, out uint from) || from >= file.Length)
            return (HttpStatusCode.OK, "", file);
        return (HttpStatusCode.PartialContent, $"Content-Range: bytes {from}-{file.Length - 1}/{file.Length}\r\n", file[(int)from..]);
    }
}
