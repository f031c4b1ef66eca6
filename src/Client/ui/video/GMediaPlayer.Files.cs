using System.Collections;
using Engine;
using Engine.Web;

namespace Game;

// Where videos are: in the program's package, on the web, and kept from there on this machine.
public sealed partial class GMediaPlayer
{
    const int MostBytes = 256 << 20;
    const int LongestDownload = 10 * 60 * 1000;

    /// <summary>Being downloaded, or failed in this run.</summary>
    static readonly HashSet<string> downloadingUrls = [];

    static readonly HashSet<string> failedUrls = [];

    public static string downloadPath => Path.Combine(Folders.Persistent, "CacheVideo");

    public static string strimingPath => Folders.Packaged;

    /// <returns>Where the video is or will be kept; none for an address that leads out of the two folders.</returns>
    public static string? GetDownloadPath(string url)
    {
        if (IsOnWeb(url))
            return Folders.Inside(downloadPath, url.Replace(':', ' ').Replace('/', ' ').Replace('?', ' '));
        string? kept = Folders.Inside(downloadPath, url);
        return File.Exists(kept) ? kept : Folders.Inside(strimingPath, url);
    }

    /// <summary>Keeps a video for the next time, unless that was tried before.</summary>
    public static IEnumerator DownOrLoadVideo(string url)
    {
        if (GetDownloadPath(url) is not { } file || File.Exists(file) || !downloadingUrls.Add(url))
            yield break;
        using var request = WebRequest.Get(url, LongestDownload, MostBytes);
        yield return request;
        var writing = Task.Run(() => request.Error ?? Keep(request.Bytes, file));
        while (!writing.IsCompleted)
            yield return null;
        if (writing.Result is { } error)
        {
            Log.Warning($"Video Download failed: {url} ({error})");
            failedUrls.Add(url);
        }
        else
        {
            downloadingUrls.Remove(url);
        }
    }

    static bool IsOnWeb(string url) => url.StartsWith("http") || url.StartsWith("tcp");

    /// <returns>What went wrong.</returns>
    static string? Keep(byte[] video, string file)
    {
        if (!Folders.Contains(file))
            return $"{file} lies outside the program's folders"; // scripts can replace what names it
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
    /// A video that is still on the web alone begins as soon as it is here. One with pictures alone may have a sound beside it.
    /// </summary>
    void OpenKeptOrFromWeb()
    {
        string url = path;
        string? file = GetDownloadPath(url);
        if (File.Exists(file))
        {
            mediaPlayer.Open(file);
        }
        else if (file != null && IsOnWeb(url))
        {
            mediaPlayer.Open(file);
            GCore.Instance!.CoroutinePool.StartCoroutine(() => Fetch(url, file));
        }
    }

    IEnumerator Fetch(string url, string file)
    {
        if (url.EndsWith(".webp"))
            yield return DownOrLoadVideo(Path.ChangeExtension(url, ".ogg"));
        yield return DownOrLoadVideo(url);

        // Another player may be fetching it.
        while (!File.Exists(file) && !failedUrls.Contains(url))
            yield return null;
        if (File.Exists(file) || path != url)
            yield break;
        mediaPlayer.Close();
        ShowStopped();
    }
}
