using System.Collections;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Web;

namespace Game;

/// <summary>Pictures from web addresses. Each is fetched once and then read from this machine.</summary>
[NotReplaceable]
static class WebImages
{
    const int MostBytes = 16 << 20;

    static string Folder => Path.Combine(Folders.Persistent, "ImageCache");

    /// <param name="loaded">Gets the picture, or null when there is none.</param>
    public static void Load(string url, Action<Texture?> loaded) =>
        GCore.Instance!.CoroutinePool.StartCoroutine(() => LoadSteps(url, loaded));

    static IEnumerator LoadSteps(string url, Action<Texture?> loaded)
    {
        string file = Path.Combine(Folder, Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(url))));
        string kept = new Uri(file).AbsoluteUri;
        Picture? picture = null;

        // One that was kept and can't be read any more is fetched again.
        foreach (string address in File.Exists(file) ? [kept, url] : new[] { url })
        {
            using var request = WebRequest.Get(address, sizeLimit: MostBytes);
            yield return request;
            if (request.Error != null)
                Log.Warning($"The picture {url} can't be had: {request.Error}");
            var decoding = Task.Run(() => request.Error == null ? Read(request.Bytes, url, address == kept ? null : file) : null);
            while (!decoding.IsCompleted)
                yield return null;
            picture = decoding.Result;
            if (picture != null)
                break;
        }
        loaded(picture?.ToTexture(Screen.Gpu));
    }

    /// <param name="keepAs">Where a sound picture is kept for the next time.</param>
    static Picture? Read(byte[] bytes, string url, string? keepAs)
    {
        var picture = Picture.Decode(bytes, url);
        if (picture == null || keepAs == null)
            return picture;
        try
        {
            SafeFile.Write(keepAs, bytes);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The picture {url} can't be kept: {e.Message}");
        }
        return picture;
    }
}
