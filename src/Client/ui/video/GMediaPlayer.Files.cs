using System.Collections;
using Engine;
using Engine.Web;

namespace Game;

// Finds videos in the game's files and on the web. Downloads are cached.
public sealed partial class GMediaPlayer
{
    const int MaxBytes = 256 << 20;
    const int DownloadTimeout = 10 * 60 * 1000;

    /// <summary>These videos aren't requested again.</summary>
    static readonly HashSet<string> pendingOrFailedUrls = [];

    static readonly HashSet<string> failedUrls = [];

    public static string downloadPath => Path.Combine(Folders.Persistent, "CacheVideo");

    public static string strimingPath => Folders.Packaged;

    /// <returns>The file of the video, which may not exist yet; null if the path leads out of the two folders.</returns>
    public static string? GetDownloadPath(string url)
    {
        if (IsOnWeb(url))
            return Folders.Inside(downloadPath, url.Replace(':', ' ').Replace('/', ' ').Replace('?', ' '));
        string? cached = Folders.Inside(downloadPath, url);
        return File.Exists(cached) ? cached : Folders.Inside(strimingPath, url);
    }

    /// <summary>Downloads a video into the cache, unless this was tried before.</summary>
    public static IEnumerator DownOrLoadVideo(string url)
    {
        if (GetDownloadPath(url) is not { } file || File.Exists(file) || !pendingOrFailedUrls.Add(url))
            yield break;
        using var request = WebRequest.Get(url, DownloadTimeout, MaxBytes);
        yield return request;
        var writing = Task.Run(() => request.Error ?? Save(request.Bytes, file));
        while (!writing.IsCompleted)
            yield return null;
        if (writing.Result is { } error)
        {
            Log.Warning($"Video Download failed: {url} ({error})");
            failedUrls.Add(url);
        }
        else
        {
            pendingOrFailedUrls.Remove(url);
        }
    }

    static bool IsOnWeb(string url) => url.StartsWith("http") || url.StartsWith("tcp");

    /// <returns>The error, or null.</returns>
    static string? Save(byte[] video, string file)
    {
        if (!Folders.Contains(file))
            return $"{file} is outside the game's folders"; // Scripts can replace GetDownloadPath.
        try
        {
            SafeFile.Write(file, video);
            return null;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            return e.Message;
        }
    }

    /// <summary>
    /// Opens a video. If it must be downloaded first, it starts automatically afterwards. Videos without sound can have a separate sound
    /// file.
    /// </summary>
    void OpenOrDownload()
    {
        string url = path;
        string? file = GetDownloadPath(url);
        if (File.Exists(file))
        {
            mediaPlayer.Open(file);
        }
        else if (file != null && IsOnWeb(url))
        {
            mediaPlayer.Open(file); // starts as soon as the file exists
            GCore.Instance!.CoroutinePool.StartCoroutine(() => Download(url, file));
        }
    }

    IEnumerator Download(string url, string file)
    {
        if (url.EndsWith(".webp"))
            yield return DownOrLoadVideo(Path.ChangeExtension(url, ".ogg"));
        yield return DownOrLoadVideo(url);

        // Another video player may be downloading the same file.
        while (!File.Exists(file) && !failedUrls.Contains(url))
            yield return null;
        if (File.Exists(file) || path != url)
            yield break;
        mediaPlayer.Close();
        ShowStopped();
    }
}
