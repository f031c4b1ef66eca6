using System.Collections;
using System.Text;
using Engine;
using Engine.Graphics;
using Engine.Scenes;
using Engine.Scripting;
using Engine.Web;

namespace Game;

/// <summary>HTTP requests and image downloads for the scripts of the community panel.</summary>
public static class HttpHelper
{
    const int PostTimeoutMilliseconds = 10_000;

    /// <summary>The message for unsupported methods and response types.</summary>
    const string UnsupportedMessage = "你不能这样子哦..."; // "You can't do that"

    public enum MethodType
    {
        GET,
        POST,
    }

    /// <summary>The types of responses that callbacks can get.</summary>
    public static class DownloadHanlderType
    {
        public const string kHttpTEXT = "TEXT";
        public const string kHttpBYTE = "BYTE";
    }

    internal static string UserAgent => $"{(OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "macOS" : "Linux")} / "
        + $"{Folders.ProgramName}(v{VersionInfo.AppVersion})(ZorvathSDK) / {GDeviceU3DInterface.GetDeviceModel()}";

    static string CacheFolder => Path.Combine(Folders.Persistent, "picCaches");

    /// <summary>Loads an image. The texture is disposed when the panel closes.</summary>
    /// <param name="host">The component that runs the download. Destroying the component cancels the download.</param>
    /// <param name="url">A web address, or the address of a local file.</param>
    /// <param name="callback">Gets null if the image can't be loaded.</param>
    /// <param name="imageType">With "jpg" or "png", the image is cached on disk.</param>
    public static void GetTexture(Component host, string url, Action<Texture?> callback, string imageType) =>
        host.StartRoutine(Load(url, callback, imageType is "jpg" or "png" ? CachePathOf(url, imageType) : null, Picture.Decode));

    /// <summary>Loads an ASTC image with blocks of 8 x 8 pixels and without a header.</summary>
    /// <param name="callback">Gets null if the image can't be loaded.</param>
    public static void GetASTCTexture(Component host, string url, int width, int height, Action<Texture?> callback) =>
        host.StartRoutine(Load(
            url, callback, CachePathOf(url, "astc"),
            (bytes, _) => new Picture(width, height, AstcDecoder.Decode(bytes, width, height))));

    /// <param name="host">The component that runs the request. Destroying the component cancels the request.</param>
    /// <param name="form">The fields, as a table or a dictionary. With GET, they are appended to the address without encoding.</param>
    /// <param name="callback">Gets the response. Also called after an error.</param>
    /// <param name="responseType">One of <see cref="DownloadHanlderType"/>.</param>
    public static void Request(
        Component host, string url, MethodType method, object? form, Action<object> callback, string responseType)
    {
        RequireWebAddress(url);
        if (!Enum.IsDefined(method))
        {
            Log.Error(UnsupportedMessage);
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
            host.StartRoutine(Send(WebRequest.Get(url + (url.Contains('?') ? '&' : '?') + query, userAgent: UserAgent), callback, responseType));
            return;
        }
        var postForm = new WebForm();
        foreach (var (name, value) in fields)
        {
            if (value is byte[] bytes)
                postForm.Add(name, bytes);
            else
                postForm.Add(name, $"{value}");
        }
        host.StartRoutine(Send(WebRequest.PostForm(url, postForm, userAgent: UserAgent), callback, responseType));
    }

    /// <inheritdoc cref="Request"/>
    public static void PostRaw(Component host, string url, string postData, Action<object> callback, string responseType)
    {
        RequireWebAddress(url);
        host.StartRoutine(Send(WebRequest.PostJson(url, postData, PostTimeoutMilliseconds, userAgent: UserAgent), callback, responseType));
    }

    /// <summary>
    /// Only web addresses are allowed. Local files must be read through <see cref="FileIO"/>, which is restricted to the panel's
    /// folder.
    /// </summary>
    static void RequireWebAddress(string url)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var address) || address.Scheme is not ("http" or "https"))
            throw new ArgumentException($"{Secrets.Hide(url)} isn't a web address");
    }

    static IEnumerator Send(WebRequest newRequest, Action<object> callback, string responseType)
    {
        using var request = newRequest;
        yield return request;
        if (request.Error != null)
            Log.Error($"Request Error: {Secrets.Hide(request.Url)} , {request.Error}");
        if (responseType == DownloadHanlderType.kHttpTEXT)
            callback(request.Text);
        else if (responseType == DownloadHanlderType.kHttpBYTE)
            callback(request.Bytes);
        else
            Log.Error(UnsupportedMessage);
    }

    static string CachePathOf(string url, string imageType) =>
        Path.Combine(CacheFolder, $"{PanelFiles.DigestOf(Encoding.UTF8.GetBytes(url))}.{imageType}");

    static IEnumerator Load(string url, Action<Texture?> callback, string? cacheFile, WebImages.Decoder decode) =>
        WebImages.Fetch(url, cacheFile, decode, picture => callback(LuaHelper.CreateTexture(picture)), UserAgent);
}
