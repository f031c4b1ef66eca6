using System.Collections;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Web;

namespace Game;

/// <summary>Pictures from web addresses. Each is fetched once and then read from this machine.</summary>
[NotReplaceable]
static class WebImages
{
    const int MostBytes = 16 << 20;

    public delegate Picture? Decoder(ReadOnlySpan<byte> file, string name);

    static string Folder => Path.Combine(Folders.Persistent, "ImageCache");

    /// <param name="loaded">Gets the picture, or null when there is none.</param>
    public static void Load(string url, Action<Texture?> loaded)
    {
        string file = Path.Combine(Folder, Convert.ToHexString(SHA256.HashData(Encoding.UTF8.GetBytes(url))));
        GCore.Instance!.CoroutinePool.StartCoroutine(
            () => Fetch(url, file, Picture.Decode, picture => loaded(picture?.ToTexture(Screen.Gpu))));
    }

    /// <param name="keepAt">The file that it is read from the next time; none if it is fetched each time.</param>
    /// <param name="loaded">Gets the picture, or null when there is none.</param>
    /// <param name="userAgent">What the server learns of the program.</param>
    public static IEnumerator Fetch(string url, string? keepAt, Decoder decode, Action<Picture?> loaded, string userAgent = "")
    {
        Picture? picture = null;
        string name = Secrets.Hide(url);

        // One that was kept and can't be read any more is fetched again.
        foreach (string address in File.Exists(keepAt) ? [keepAt, url] : new[] { url })
        {
            using var request = WebRequest.Get(address, sizeLimit: MostBytes, userAgent: userAgent);
            yield return request;
            if (request.Error != null)
            {
                Log.Error($"Request Error: {name} , {request.Error}");
                continue;
            }
            var reading = Task.Run(() => Read(request.Bytes, name, address == keepAt ? null : keepAt, decode));
            MainThread.Awaited?.Invoke(reading);
            yield return new WaitUntil(() => reading.IsCompleted);
            picture = reading.Result;
            if (picture != null)
                break;
        }
        loaded(picture);
    }

    static Picture? Read(byte[] bytes, string name, string? keepAt, Decoder decode)
    {
        Picture? picture = null;
        try
        {
            picture = decode(bytes, name);
            if (picture != null && keepAt != null)
                SafeFile.Write(keepAt, bytes);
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
