using System.Diagnostics;
using System.Net;
using System.Net.Http.Headers;

namespace Game;

/// <summary>
/// Downloads files with a limited speed. An interrupted download continues where it stopped. Until a file's size and hash have been
/// checked, its name ends with ".part". Thread-safe.
/// </summary>
[NotReplaceable]
public sealed class Downloader
{
    const int MaxListSize = 16 << 20;
    const string PartExtension = ".part";

    static readonly HttpClient client = new() { Timeout = Timeout.InfiniteTimeSpan };

    readonly Lock paceLock = new();
    long received;
    long nextReceiveTime;

    /// <summary>In bytes per second for all files together, or 0 for no limit.</summary>
    public long MaxSpeed { get; set; }

    /// <summary>How long the server may send nothing.</summary>
    public TimeSpan ResponseTimeout { get; set; } = UpdateServices.ResponseTimeout;

    /// <summary>The maximum number of bytes that are received at once.</summary>
    public int BufferSize { get; set; } = 32 << 10;

    /// <summary>The User-Agent header. It isn't sent if it is empty.</summary>
    public string UserAgent { get; init; } = "";

    /// <summary>The total number of bytes that this instance has received.</summary>
    public long Received => Interlocked.Read(ref received);

    /// <summary>Downloads a short file whose size and hash aren't known.</summary>
    /// <exception cref="UpdateException">The download has failed.</exception>
    public async Task<byte[]> Read(string url, CancellationToken cancellation)
    {
        var file = new MemoryStream();
        await Receive(url, file, MaxListSize, cancellation);
        return file.ToArray();
    }

    /// <param name="file">Where to store it. Nothing is downloaded if this file is already correct.</param>
    /// <param name="progress">Called on any thread, with the number of bytes of the file that are downloaded so far.</param>
    /// <param name="force">Whether to download the file even if it is already correct.</param>
    /// <exception cref="UpdateException">The download has failed, or its content is wrong.</exception>
    public async Task Download(
        string url, string file, FileEntry expected, CancellationToken cancellation, Action<long>? progress = null, bool force = false)
    {
        try
        {
            if (!force && Matches(file, expected))
                return;
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            string partFile = file + PartExtension;

            // The part from an earlier attempt may belong to another version. Then download all of it again.
            bool isNew = !File.Exists(partFile);
            await Append(url, partFile, expected, cancellation, progress);
            bool isCorrect = Matches(partFile, expected);
            if (!isCorrect && !isNew)
            {
                File.Delete(partFile);
                await Append(url, partFile, expected, cancellation, progress);
                isCorrect = Matches(partFile, expected);
            }
            if (!isCorrect)
            {
                File.Delete(partFile);
                throw new UpdateException(OOVRMobileErrorCodeCheck.WrongContentCode, $"{url} doesn't match the list of files");
            }
            File.Move(partFile, file, overwrite: true);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            throw new UpdateException(OOVRMobileErrorCodeCheck.SystemCode(e.HResult), e.Message);
        }
    }

    public static bool Matches(string file, FileEntry expected) =>
        File.Exists(file) && new FileInfo(file).Length == expected.Size && DownloadRecord.Digest(file) == expected.Sha256;

    async Task Append(string url, string file, FileEntry expected, CancellationToken cancellation, Action<long>? progress)
    {
        await using var content = new FileStream(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
        if (content.Length >= expected.Size)
            content.SetLength(0);
        content.Position = content.Length;
        await Receive(url, content, expected.Size, cancellation, progress);
        content.Flush(flushToDisk: true);
    }

    /// <summary>Downloads the part of the file that the stream doesn't have yet.</summary>
    async Task Receive(string url, Stream stream, long maxSize, CancellationToken cancellation, Action<long>? progress = null)
    {
        using var timeout = CancellationTokenSource.CreateLinkedTokenSource(cancellation);
        timeout.CancelAfter(ResponseTimeout);
        int status = 0;
        try
        {
            using var request = new HttpRequestMessage(HttpMethod.Get, url);
            if (UserAgent.Length > 0)
                request.Headers.TryAddWithoutValidation("User-Agent", UserAgent);
            if (stream.Position > 0)
                request.Headers.Range = new RangeHeaderValue(stream.Position, null);
            using var response = await client.SendAsync(request, HttpCompletionOption.ResponseHeadersRead, timeout.Token);
            status = (int)response.StatusCode;
            response.EnsureSuccessStatusCode();
            if (response.StatusCode != HttpStatusCode.PartialContent)
                stream.SetLength(0);
            await using var body = await response.Content.ReadAsStreamAsync(timeout.Token);
            var buffer = new byte[BufferSize];
            while (await ReadChunk(body, buffer, timeout.Token) is > 0 and int count)
            {
                if (stream.Position + count > maxSize)
                    throw new UpdateException(OOVRMobileErrorCodeCheck.WrongContentCode, $"{url} is too long");
                await stream.WriteAsync(buffer.AsMemory(0, count), cancellation);
                Interlocked.Add(ref received, count);
                progress?.Invoke(stream.Position);
                await LimitSpeed(count, cancellation);
                timeout.CancelAfter(ResponseTimeout);
            }
        }
        catch (HttpRequestException e)
        {
            throw new UpdateException(OOVRMobileErrorCodeCheck.NetworkCode(status), $"{url}: {e.Message}");
        }
        catch (OperationCanceledException) when (!cancellation.IsCancellationRequested)
        {
            throw new UpdateException(OOVRMobileErrorCodeCheck.TimeoutCode, $"{url}: the server doesn't respond");
        }
    }

    /// <summary>
    /// Reports connection errors as <see cref="HttpRequestException"/>, because callers treat other I/O errors as problems of the
    /// disk.
    /// </summary>
    static async Task<int> ReadChunk(Stream body, byte[] buffer, CancellationToken cancellation)
    {
        try
        {
            return await body.ReadAsync(buffer, cancellation);
        }
        catch (IOException e)
        {
            throw new HttpRequestException(e.Message, e);
        }
    }

    Task LimitSpeed(int count, CancellationToken cancellation)
    {
        if (MaxSpeed <= 0)
            return Task.CompletedTask;
        lock (paceLock)
        {
            // Add up the delays of all buffers: the delay for a single buffer is often less than a millisecond, the shortest possible wait.
            long now = Stopwatch.GetTimestamp();
            nextReceiveTime = Math.Max(nextReceiveTime, now) + count * Stopwatch.Frequency / MaxSpeed;
            int wait = (int)Stopwatch.GetElapsedTime(now, nextReceiveTime).TotalMilliseconds;
            return wait > 0 ? Task.Delay(wait, cancellation) : Task.CompletedTask;
        }
    }
}

/// <summary>An update has failed.</summary>
/// <param name="code">For <see cref="OOVRMobileErrorCodeCheck"/>.</param>
public sealed class UpdateException(uint code, string message) : Exception(message)
{
    public uint Code { get; } = code;
}
