using System.Net.Http.Headers;
using System.Text;

namespace Engine.Web;

/// <summary>
/// One request to a web server or, with "file://", to a file in one of the program's two folders. A stepwise task can
/// yield it; the outcome appears on the main thread's terms: once <see cref="Done"/> is true nothing changes any more.
/// </summary>
[ForScripts]
public sealed class WebRequest : IWait, IDisposable
{
    const int DefaultSizeLimit = 64 << 20;
    static readonly HttpClient client = new() { Timeout = Timeout.InfiniteTimeSpan };

    readonly CancellationTokenSource cancel = new();
    readonly int sizeLimit;
    readonly bool keepOpen;
    readonly string userAgent;
    volatile bool done;

    WebRequest(string url, HttpContent? content, int timeoutMilliseconds, int sizeLimit, string userAgent, bool keepOpen = true)
    {
        Url = url;
        this.userAgent = userAgent;
        this.sizeLimit = sizeLimit;
        this.keepOpen = keepOpen;
        cancel.CancelAfter(timeoutMilliseconds);
        var running = Task.Run(() => Run(content, timeoutMilliseconds));
        MainThread.Awaited?.Invoke(running);
    }

    public string Url { get; }

    public bool Done => done;

    /// <summary>What went wrong, in words for the log; null when it succeeded or is still running.</summary>
    public string? Error { get; private set; }

    /// <summary>The server's answer code, 0 when there was none.</summary>
    public int Status { get; private set; }

    public byte[] Bytes { get; private set; } = [];

    public string Text => Encoding.UTF8.GetString(Bytes);

    /// <param name="userAgent">What the program says of itself; nothing if it is empty.</param>
    public static WebRequest Get(
        string url, int timeoutMilliseconds = 30_000, int sizeLimit = DefaultSizeLimit, string userAgent = "") =>
        new(url, null, timeoutMilliseconds, sizeLimit, userAgent);

    /// <inheritdoc cref="Get"/>
    /// <param name="keepOpen">Whether the connection may serve later requests too.</param>
    public static WebRequest PostJson(
        string url, string json, int timeoutMilliseconds = 30_000, int sizeLimit = DefaultSizeLimit, bool keepOpen = true,
        string userAgent = "") =>
        new(url, new StringContent(json, new MediaTypeHeaderValue("application/json")), timeoutMilliseconds, sizeLimit, userAgent, keepOpen);

    /// <inheritdoc cref="Get"/>
    public static WebRequest PostForm(
        string url, WebForm form, int timeoutMilliseconds = 30_000, int sizeLimit = DefaultSizeLimit, string userAgent = "") =>
        new(url, form.Content, timeoutMilliseconds, sizeLimit, userAgent);

    /// <summary>Ends it early when it is still running; it is then done with an error.</summary>
    public void Dispose() => cancel.Cancel();

    async Task Run(HttpContent? content, int timeoutMilliseconds)
    {
        try
        {
            var address = new Uri(Url);
            Bytes = address.IsFile ? await ReadFile(address) : await Ask(address, content);
        }
        catch (OperationCanceledException)
        {
            Error = $"cancelled, or no whole answer within {timeoutMilliseconds} ms";
        }
        catch (Exception e)
        {
            // Whatever it is, nobody may take it for an answer.
            Error = e.Message;
        }
        finally
        {
            content?.Dispose();
            done = true;
        }
    }

    async Task<byte[]> Ask(Uri address, HttpContent? content)
    {
        using var message = new HttpRequestMessage(content == null ? HttpMethod.Get : HttpMethod.Post, address);
        message.Content = content;
        message.Headers.ConnectionClose = !keepOpen;
        if (userAgent.Length > 0)
            message.Headers.TryAddWithoutValidation("User-Agent", userAgent);
        using var answer = await client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, cancel.Token);
        Status = (int)answer.StatusCode;
        if (!answer.IsSuccessStatusCode)
            Error = $"the server answered {Status} {answer.ReasonPhrase}";
        await using var body = await answer.Content.ReadAsStreamAsync(cancel.Token);
        return await ReadAll(body);
    }

    async Task<byte[]> ReadFile(Uri address)
    {
        string path = address.LocalPath;
        if (!Folders.Contains(path))
            throw new IOException($"{path} lies outside the program's folders");
        await using var file = File.OpenRead(path);
        return await ReadAll(file);
    }

    async Task<byte[]> ReadAll(Stream from)
    {
        var all = new MemoryStream();
        var buffer = new byte[32 << 10];
        int read;
        while ((read = await from.ReadAsync(buffer, cancel.Token)) > 0)
        {
            if (all.Length + read > sizeLimit)
                throw new IOException($"more than {sizeLimit} bytes");
            all.Write(buffer, 0, read);
        }
        return all.ToArray();
    }
}

/// <summary>Fields and files to post, as a browser's form does.</summary>
[ForScripts]
public sealed class WebForm
{
    internal MultipartFormDataContent Content { get; } = [];

    public void Add(string name, string value, Encoding? encoding = null) =>
        Content.Add(new StringContent(value, encoding ?? Encoding.UTF8), name);

    public void Add(string name, byte[] content, string? fileName = null, string? mimeType = null)
    {
        var part = new ByteArrayContent(content);
        if (mimeType != null)
            part.Headers.ContentType = new MediaTypeHeaderValue(mimeType);
        if (fileName == null)
            Content.Add(part, name);
        else
            Content.Add(part, name, fileName);
    }
}
