using System.Net.Http.Headers;
using System.Text;

namespace Engine.Web;

/// <summary>
/// A request to a web server, or a "file://" request for a file in the program's folders. Coroutines can wait for it. The
/// results don't change once <see cref="Done"/> is true.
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
        Clock.Source.OnTaskStarted(running);
    }

    public string Url { get; }

    public bool Done => done;

    /// <summary>A description of the error for the log. Null on success and while the request is running.</summary>
    public string? Error { get; private set; }

    /// <summary>The HTTP status code, or 0 if there was no response.</summary>
    public int Status { get; private set; }

    public byte[] Bytes { get; private set; } = [];

    public string Text => Encoding.UTF8.GetString(Bytes);

    /// <param name="userAgent">The User-Agent header. Not sent if it is empty.</param>
    public static WebRequest Get(
        string url, int timeoutMilliseconds = 30_000, int sizeLimit = DefaultSizeLimit, string userAgent = "") =>
        new(url, content: null, timeoutMilliseconds, sizeLimit, userAgent);

    /// <inheritdoc cref="Get"/>
    /// <param name="keepOpen">Whether the connection can be reused for later requests.</param>
    public static WebRequest PostJson(
        string url, string json, int timeoutMilliseconds = 30_000, int sizeLimit = DefaultSizeLimit, bool keepOpen = true,
        string userAgent = "") =>
        new(url, new StringContent(json, new MediaTypeHeaderValue("application/json")), timeoutMilliseconds, sizeLimit, userAgent,
            keepOpen);

    /// <inheritdoc cref="Get"/>
    public static WebRequest PostForm(
        string url, WebForm form, int timeoutMilliseconds = 30_000, int sizeLimit = DefaultSizeLimit, string userAgent = "") =>
        new(url, form.Content, timeoutMilliseconds, sizeLimit, userAgent);

    /// <summary>Cancels the request if it is still running, which results in an error.</summary>
    public void Dispose() => cancel.Cancel();

    async Task Run(HttpContent? content, int timeoutMilliseconds)
    {
        try
        {
            var address = new Uri(Url);
            Bytes = address.IsFile ? await ReadFile(address) : await SendRequest(address, content);
        }
        catch (OperationCanceledException)
        {
            Error = $"cancelled, or no complete response within {timeoutMilliseconds} ms";
        }
        catch (Exception e)
        {
            // Any exception means that there is no valid response.
            Error = e.Message;
        }
        finally
        {
            content?.Dispose();
            done = true;
        }
    }

    async Task<byte[]> SendRequest(Uri address, HttpContent? content)
    {
        using var message = new HttpRequestMessage(content == null ? HttpMethod.Get : HttpMethod.Post, address);
        message.Content = content;
        message.Headers.ConnectionClose = !keepOpen;
        if (userAgent.Length > 0)
            message.Headers.TryAddWithoutValidation("User-Agent", userAgent);
        using var response = await client.SendAsync(message, HttpCompletionOption.ResponseHeadersRead, cancel.Token);
        Status = (int)response.StatusCode;
        if (!response.IsSuccessStatusCode)
            Error = $"the server returned {Status} {response.ReasonPhrase}";
        await using var body = await response.Content.ReadAsStreamAsync(cancel.Token);
        return await ReadAll(body);
    }

    async Task<byte[]> ReadFile(Uri address)
    {
        string path = address.LocalPath;
        if (!Folders.Contains(path))
            throw new IOException($"{path} is outside the program's folders");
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

/// <summary>Fields and files of an HTML form.</summary>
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
