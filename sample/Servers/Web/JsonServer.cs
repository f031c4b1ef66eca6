using System.Net;
using System.Net.Sockets;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Servers;

/// <summary>Answers in JSON, or with files, at paths of a free port of this machine.</summary>
public abstract class JsonServer : IDisposable
{
    /// <summary>What clients ask is far shorter, and there at once.</summary>
    const int LongestQuestion = 64 * 1024;

    static readonly TimeSpan patience = TimeSpan.FromSeconds(10);

    readonly Dictionary<string, Func<JsonNode, object>> handlers = [];
    readonly CancellationTokenSource end = new();
    HttpListener? listener;

    /// <summary>Cut, delay, corrupt and silent; for requests that come from now on.</summary>
    public Faults Faults { get; set; } = new();

    /// <summary>Told of the path of each request before it is answered.</summary>
    public Action<string>? Watcher { get; set; }

    /// <summary>Without a slash at its end.</summary>
    public string Url { get; private set; } = "";

    /// <param name="port">0 takes any free one.</param>
    public virtual void Start(int port = 0)
    {
        while (listener == null)
            listener = TryListen(port == 0 ? FindFreePort() : port, othersMayFollow: port == 0);
        _ = Accept(listener);
    }

    public virtual void Dispose()
    {
        end.Cancel();
        listener?.Close();
        GC.SuppressFinalize(this);
    }

    /// <summary>Answers JSON that is posted.</summary>
    protected void On(string path, Func<JsonNode, object> answer) => handlers["POST " + path] = answer;

    protected void OnGet(string path, Func<object> answer) => handlers["GET " + path] = _ => answer();

    /// <returns>The file at a path that nothing else answers, or null.</returns>
    protected virtual byte[]? Find(string path) => null;

    /// <summary>Somebody else may take the port in between.</summary>
    HttpListener? TryListen(int port, bool othersMayFollow)
    {
        Url = $"http://127.0.0.1:{port}";
        var made = new HttpListener { Prefixes = { Url + "/" } };
        try
        {
            made.Start();
            return made;
        }
        catch (HttpListenerException) when (othersMayFollow)
        {
            return null;
        }
    }

    static int FindFreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }

    async Task Accept(HttpListener listener)
    {
        try
        {
            while (true)
            {
                var context = await listener.GetContextAsync();
                _ = Task.Run(() => Serve(context));
            }
        }
        catch (Exception e) when (e is HttpListenerException or ObjectDisposedException)
        {
            // Disposed.
        }
    }

    async Task Serve(HttpListenerContext context)
    {
        Watcher?.Invoke(context.Request.Url!.AbsolutePath);
        var faults = Faults;
        try
        {
            await Task.Delay(faults.Silent ? Timeout.Infinite : faults.Delay, end.Token);
            byte[] question = await Read(context.Request.InputStream).WaitAsync(patience, end.Token);
            byte[] answer = Answer(context, question);
            if (faults.Corrupt != null)
                answer.AsSpan().Reverse();
            context.Response.ContentLength64 = answer.Length;
            int length = Math.Min(faults.Cut ?? answer.Length, answer.Length);
            await context.Response.OutputStream.WriteAsync(answer.AsMemory(0, length));
            if (faults.Cut == null)
                context.Response.Close();
            else
                context.Response.Abort();
        }
        catch (Exception e) when (e is HttpListenerException or IOException
            or ObjectDisposedException or OperationCanceledException or TimeoutException)
        {
            context.Response.Abort();
        }
    }

    /// <returns>The beginning, when it is too long: that is no JSON.</returns>
    static async Task<byte[]> Read(Stream body)
    {
        var question = new byte[LongestQuestion];
        int length = await body.ReadAtLeastAsync(question, LongestQuestion, throwOnEndOfStream: false);
        return question[..length];
    }

    byte[] Answer(HttpListenerContext context, byte[] body)
    {
        var (request, response) = (context.Request, context.Response);
        string path = request.Url!.AbsolutePath;
        if (!handlers.TryGetValue($"{request.HttpMethod} {path}", out var handle))
        {
            if (request.HttpMethod == "GET" && Find(Uri.UnescapeDataString(path)) is { } file)
                return Rest(file, request, response);
            response.StatusCode = (int)HttpStatusCode.NotFound;
            return [];
        }
        try
        {
            var question = JsonNode.Parse(body.Length == 0 ? "{}"u8 : body) ?? throw new JsonException("The question is empty");
            response.ContentType = "application/json";
            return JsonSerializer.SerializeToUtf8Bytes(handle(question));
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException or FormatException)
        {
            Console.Error.WriteLine($"{request.Url}: {e.Message}");
            response.StatusCode = (int)HttpStatusCode.BadRequest;
            return [];
        }
        catch (Exception e)
        {
            Console.Error.WriteLine($"{request.Url}: {e}");
            response.StatusCode = (int)HttpStatusCode.InternalServerError;
            return [];
        }
    }

    /// <summary>Who has the beginning already asks for what comes after it.</summary>
    static byte[] Rest(byte[] file, HttpListenerRequest request, HttpListenerResponse response)
    {
        if (request.Headers["Range"] is not ['b', 'y', 't', 'e', 's', '=', .. var start, '-'] || !int.TryParse(start, out int from)
            || from >= file.Length)
            return file;
        response.StatusCode = (int)HttpStatusCode.PartialContent;
        response.AddHeader("Content-Range", $"bytes {from}-{file.Length - 1}/{file.Length}");
        return file[from..];
    }
}
