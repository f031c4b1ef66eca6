using System.Collections;
using System.Text;
using Engine;
using Engine.Display;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Web;

namespace Game;

/// <summary>Fetches what the panel's scripts ask for, beside the game.</summary>
public static class HttpHelper
{
    static string PictureFolder => Path.Combine(Folders.Persistent, "picCaches");

    /// <summary>Loads a picture, which lasts until the panel closes.</summary>
    /// <param name="host">Ends the loading when it is destroyed.</param>
    /// <param name="url">A web address, or a file of the game's.</param>
    /// <param name="callback">Gets none when there is no such picture.</param>
    /// <param name="imageType">"jpg" or "png": the picture is fetched once, and kept for all later times.</param>
    public static void GetTexture(Component host, string url, Action<Texture?> callback, string imageType) =>
        host.StartRoutine(Load(url, callback, imageType is "jpg" or "png" ? PathOf(url, imageType) : null));

    static string PathOf(string url, string imageType) =>
        Path.Combine(PictureFolder, $"{PanelFiles.DigestOf(Encoding.UTF8.GetBytes(url))}.{imageType}");

    static IEnumerator Load(string url, Action<Texture?> callback, string? kept)
    {
        Picture? picture = null;
        string name = Secrets.Hide(url);

        // One that was kept and can't be read any more is fetched again.
        foreach (string address in File.Exists(kept) ? [kept, url] : new[] { url })
        {
            using var request = WebRequest.Get(address);
            yield return request;
            if (request.Error != null)
            {
                Log.Error($"Request Error: {name} , {request.Error}");
                continue;
            }
            var reading = Task.Run(() => Read(request.Bytes, name, address == kept ? null : kept));
            MainThread.Awaited?.Invoke(reading);
            yield return new WaitUntil(() => reading.IsCompleted);
            picture = reading.Result;
            if (picture != null)
                break;
        }
        var texture = picture?.ToTexture(Screen.Gpu);
        if (texture != null)
            SDKManager.Instance.Keep(texture);
        callback(texture);
    }

    /// <param name="keepAt">Where to keep what could be read.</param>
    static Picture? Read(byte[] bytes, string name, string? keepAt)
    {
        var picture = Picture.Decode(bytes, name);
        if (picture == null || keepAt == null)
            return picture;
        try
        {
            SafeFile.Write(keepAt, bytes);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The picture {name} can't be kept: {e.Message}");
        }
        return picture;
    }
}
