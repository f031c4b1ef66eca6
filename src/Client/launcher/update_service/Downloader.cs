using System.Diagnostics;
using System.Net;
using System.Net.Http.Headers;

namespace Game;

/// <summary>
/// Fetches files. One that was cut off goes on where it ended, at most so many bytes come a second, and nothing gets its name
/// before it is what was announced. Any thread may use it.
/// </summary>
[NotReplaceable]
public sealed class Downloader
{
    const int LongestList = 16 << 20;
    const string Unfinished = ".part";

    static readonly HttpClient client = new() { Timeout = Timeout.InfiniteTimeSpan };

    readonly Lock pacing = new();
    long received;
    long freeAt;

    /// <summary>Bytes a second of all files together; 0 is as fast as they come.</summary>
    public long MaxSpeed { get; set; }

    /// <summary>How long a server may say nothing.</summary>
    public TimeSpan Patience { get; set; } = UpdateServices.Patience;

    /// <summary>Most bytes that are taken at once.</summary>
    public int BufferSize { get; set; } = 32 << 10;

    /// <summary>What servers learn of the program; nothing if it is empty.</summary>
    public string UserAgent { get; init; } = "";

    /// <summary>Bytes since it was made.</summary>
    public long Received => Interlocked.Read(ref received);

    /// <summary>Reads a short file that nobody has announced.</summary>
    /// <exception cref="UpdateException">It didn't come.</exception>
    public async Task<byte[]> Read(string url, CancellationToken end)
    {
        var file = new MemoryStream();
        await Receive(url, file, LongestList, end);
        return file.ToArray();
    }

    /// <param name="file">Left alone when it already is what was announced.</param>
    /// <param name="progress">Told how many of the file's bytes are here, on any thread.</param>
    /// <param name="again">It is fetched even then.</param>
    /// <exception cref="UpdateException">It didn't come, or isn't what was announced.</exception>
    public async Task Fetch(
        string url, string file, FileEntry announced, CancellationToken end, Action<long>? progress = null, bool again = false)
    {
        try
        {
            if (!again && Matches(file, announced))
                return;
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            string unfinished = file + Unfinished;

            // What an earlier try has left may be the beginning of something else.
            bool fresh = !File.Exists(unfinished);
            await Append(url, unfinished, announced, end, progress);
            bool right = Matches(unfinished, announced);
            if (!right && !fresh)
            {
                File.Delete(unfinished);
                await Append(url, unfinished, announced, end, progress);
                right = Matches(unfinished, announced);
            }
            if (!right)
            {
                File.Delete(unfinished);
                throw new UpdateException(OOVRMobileErrorCodeCheck.WrongContentCode, $"{url} isn't what the list says");
            }
            File.Move(unfinished, file, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            throw new UpdateException(OOVRMobileErrorCodeCheck.SystemCode(e.HResult), e.Message);
        }
    }

    public static bool Matches(string file, FileEntry announced) =>
        File.Exists(file) && new FileInfo(file).Length == announced.Size && DownloadRecord.Digest(file) == announced.Sha256;

    async Task Append(string url, string file, FileEntry announced, CancellationToken end, Action<long>? progress)
    {
        await using var content = new FileStream(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
        if (content.Length >= announced.Size)
            content.SetLength(0);
        content.Position = content.Length;
        await Receive(url, content, announced.Size, end, progress);
        content.Flush(flushToDisk: true);
    }

    /// <summary>Adds what the stream doesn't have yet.</summary>
    async Task Receive(string url, Stream into, long longest, CancellationToken end, Action<long>? progress = null)
    {
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(end);
        patience.CancelAfter(Patience);
        int status = 0;
        try
        {
            using var question = new HttpRequestMessage(HttpMethod.Get, url);
            if (UserAgent.Length > 0)
                question.Headers.TryAddWithoutValidation("User-Agent", UserAgent);
            if (into.Position > 0)
                question.Headers.Range = new RangeHeaderValue(into.Position, null);
            using var answer = await client.SendAsync(question, HttpCompletionOption.ResponseHeadersRead, patience.Token);
            status = (int)answer.StatusCode;
            answer.EnsureSuccessStatusCode();
            if (answer.StatusCode != HttpStatusCode.PartialContent)
                into.SetLength(0);
            await using var body = await answer.Content.ReadAsStreamAsync(patience.Token);
            var buffer = new byte[BufferSize];
            while (await ReadSome(body, buffer, patience.Token) is > 0 and int count)
            {
                if (into.Position + count > longest)
                    throw new UpdateException(OOVRMobileErrorCodeCheck.WrongContentCode, $"{url} is too long");
                await into.WriteAsync(buffer.AsMemory(0, count), end);
                Interlocked.Add(ref received, count);
                progress?.Invoke(into.Position);
                await Pace(count, end);
                patience.CancelAfter(Patience);
            }
        }
        catch (HttpRequestException e)
        {
            throw new UpdateException(OOVRMobileErrorCodeCheck.NetworkCode(status), $"{url}: {e.Message}");
        }
        catch (OperationCanceledException) when (!end.IsCancellationRequested)
        {
            throw new UpdateException(OOVRMobileErrorCodeCheck.TimeoutCode, $"{url}: the server says nothing");
        }
    }

    /// <summary>A line that breaks is no fault of the disk.</summary>
    static async Task<int> ReadSome(Stream body, byte[] buffer, CancellationToken end)
    {
        try
        {
            return await body.ReadAsync(buffer, end);
        }
        catch (IOException e)
        {
            throw new HttpRequestException(e.Message, e);
        }
    }

    Task Pace(int count, CancellationToken end)
    {
        if (MaxSpeed <= 0)
            return Task.CompletedTask;
        lock (pacing)
        {
            // Lines bring less at a time than would take a millisecond.
            long now = Stopwatch.GetTimestamp();
            freeAt = Math.Max(freeAt, now) + count * Stopwatch.Frequency / MaxSpeed;
            int wait = (int)Stopwatch.GetElapsedTime(now, freeAt).TotalMilliseconds;
            return wait > 0 ? Task.Delay(wait, end) : Task.CompletedTask;
        }
    }
}

/// <summary>An update can't go on.</summary>
/// <param name="code">For <see cref="OOVRMobileErrorCodeCheck"/>.</param>
public sealed class UpdateException(uint code, string message) : Exception(message)
{
    public uint Code { get; } = code;
}
