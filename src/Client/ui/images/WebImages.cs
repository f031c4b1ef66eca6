using System.Collections;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Web;

namespace Game;

/// <summary>Loads images from the web. Each is downloaded once, and then read from a local cache.</summary>
[NotReplaceable]
static class WebImages
{
    const int MaxBytes = 16 << 20;

    public delegate Picture? Decoder(ReadOnlySpan<byte> file, string name);

    static string Folder => Path.Combine(Folders.Persistent, "ImageCache");

    /// <param name="loaded">Gets the image, or null if it couldn't be loaded.</param>
    public static void Load(string url, Action<Texture?> loaded)
    {
        string file = Path.Combine(Folder, Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(url))));
        GCore.Instance!.CoroutinePool.StartCoroutine(
            () => Fetch(url, file, Picture.Decode, picture => loaded(picture?.ToTexture(Screen.Gpu))));
    }

    /// <param name="cacheFile">The cache file; null to download the image each time.</param>
    /// <param name="loaded">Gets the image, or null if it couldn't be loaded.</param>
    /// <param name="userAgent">The User-Agent header of the request.</param>
    public static IEnumerator Fetch(string url, string? cacheFile, Decoder decode, Action<Picture?> loaded, string userAgent = "")
    {
        Picture? picture = null;
        string name = Secrets.Hide(url);

        // If the cached file is damaged, the image is downloaded again.
        foreach (string address in File.Exists(cacheFile) ? [cacheFile, url] : new[] { url })
        {
            using var request = WebRequest.Get(address, sizeLimit: MaxBytes, userAgent: userAgent);
            yield return request;
            if (request.Error != null)
            {
                Log.Error($"Request Error: {name} , {request.Error}");
                continue;
            }
            var reading = Task.Run(() => Read(request.Bytes, name, address == cacheFile ? null : cacheFile, decode));
            Clock.Source.OnTaskStarted(reading);
            yield return new WaitUntil(() => reading.IsCompleted);
            picture = reading.Result;
            if (picture != null)
                break;
        }
        loaded(picture);
    }

    static Picture? Read(byte[] bytes, string name, string? cacheFile, Decoder decode)
    {
        Picture? picture = null;
        try
        {
            picture = decode(bytes, name);
            if (picture != null && cacheFile != null)
                SafeFile.Write(cacheFile, bytes);
        }
        catch (InvalidDataException e)
        {
            Log.Error($"The image {name} is damaged: {e.Message}");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The image {name} can't be saved: {e.Message}");
        }
        return picture;
    }
}
