using System.Collections;
using System.Text;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Web;

namespace Game;

/// <summary>Fetches what the panel's scripts ask for, beside the game.</summary>
public static class HttpHelper
{
    const int LongestPost = 10_000;

    /// <summary>Says that something can't be done that way.</summary>
    const string Refused = "你不能这样子哦...";

    public enum MethodType
    {
        GET,
        POST,
    }

    /// <summary>What the callback of a request gets.</summary>
    public static class DownloadHanlderType
    {
        public const string kHttpTEXT = "TEXT";
        public const string kHttpBYTE = "BYTE";
    }

    /// <summary>What the panel's servers learn of the program.</summary>
    internal static string UserAgent => $"{(OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "macOS" : "Linux")} / "
        + $"{Path.GetFileName(Folders.Persistent)}(v{VersionInfo.AppVersion})(ZorvathSDK) / {GDeviceU3DInterface.GetDeviceModel()}";

    static string PictureFolder => Path.Combine(Folders.Persistent, "picCaches");

    /// <summary>Loads a picture, which lasts until the panel closes.</summary>
    /// <param name="host">Ends the loading when it is destroyed.</param>
    /// <param name="url">A web address, or a file of the game's.</param>
    /// <param name="callback">Gets none when there is no such picture.</param>
    /// <param name="imageType">"jpg" or "png": the picture is fetched once, and kept for all later times.</param>
    public static void GetTexture(Component host, string url, Action<Texture?> callback, string imageType) =>
        host.StartRoutine(Load(url, callback, imageType is "jpg" or "png" ? PathOf(url, imageType) : null, Picture.Decode));

    /// <summary>Loads a picture that is compressed in blocks of 8 x 8 pixels, without a header.</summary>
    /// <param name="callback">Gets none when there is no such picture.</param>
    public static void GetASTCTexture(Component host, string url, int width, int height, Action<Texture?> callback) =>
        host.StartRoutine(Load(
            url, callback, PathOf(url, "astc"),
            (bytes, _) => new Picture(width, height, AstcDecoder.Decode(bytes, width, height))));

    /// <param name="host">Ends the request when it is destroyed.</param>
    /// <param name="form">A table or a dictionary. With GET it becomes part of the address, as it is.</param>
    /// <param name="callback">Gets what has come, after an error too.</param>
    /// <param name="responseType">One of <see cref="DownloadHanlderType"/>.</param>
    public static void Request(
        Component host, string url, MethodType method, object? form, Action<object> callback, string responseType)
    {
        DemandWeb(url);
        if (!Enum.IsDefined(method))
        {
            Log.Error(Refused);
            return;
        }
        KeyValuePair<string, object?>[] fields = form switch
        {
            LuaTable table => [.. table.Pairs().Select(field => KeyValuePair.Create($"{field.Key}", field.Value))],
            IDictionary map => [.. map.Keys.Cast<object>().Select(key => KeyValuePair.Create($"{key}", map[key]))],
            _ => [],
        };
        if (method == MethodType.GET)
        {
            string query = string.Join('&', fields.Select(field => $"{field.Key}={field.Value}"));
            host.StartRoutine(Answer(WebRequest.Get(url + (url.Contains('?') ? '&' : '?') + query, userAgent: UserAgent), callback, responseType));
            return;
        }
        var posted = new WebForm();
        foreach (var (name, value) in fields)
        {
            if (value is byte[] bytes)
                posted.Add(name, bytes);
            else
                posted.Add(name, $"{value}");
        }
        host.StartRoutine(Answer(WebRequest.PostForm(url, posted, userAgent: UserAgent), callback, responseType));
    }

    /// <inheritdoc cref="Request"/>
    public static void PostRaw(Component host, string url, string postData, Action<object> callback, string responseType)
    {
        DemandWeb(url);
        host.StartRoutine(Answer(WebRequest.PostJson(url, postData, LongestPost, userAgent: UserAgent), callback, responseType));
    }

    /// <summary>Files have their own way, which ends at the panel's folder.</summary>
    static void DemandWeb(string url)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            throw new ArgumentException($"{Secrets.Hide(url)} is no web address");
    }

    static IEnumerator Answer(WebRequest running, Action<object> callback, string responseType)
    {
        using var request = running;
        yield return request;
        if (request.Error != null)
            Log.Error($"Request Error: {Secrets.Hide(request.Url)} , {request.Error}");
        if (responseType == DownloadHanlderType.kHttpTEXT)
            callback(request.Text);
        else if (responseType == DownloadHanlderType.kHttpBYTE)
            callback(request.Bytes);
        else
            Log.Error(Refused);
    }

    static string PathOf(string url, string imageType) =>
        Path.Combine(PictureFolder, $"{PanelFiles.DigestOf(Encoding.UTF8.GetBytes(url))}.{imageType}");

    static IEnumerator Load(string url, Action<Texture?> callback, string? keepAt, WebImages.Decoder decode) =>
        WebImages.Fetch(url, keepAt, decode, picture => callback(LuaHelper.Keep(picture)), UserAgent);
}
