using System.Globalization;
using Engine;
using Engine.Web;

namespace Game;

// Sends requests to the login service, and handles the responses on the main thread.
public sealed partial class ServerManager
{
    const int MaxResponseBytes = 1 << 20;

    /// <summary>How many milliseconds a response may block the caller.</summary>
    const int MaxBlockingMilliseconds = 3000;

    readonly List<(WebRequest Request, Action<string> OnResponse)> requests = [];

    /// <summary>How long a request may take, including its response. On a busy machine, this takes seconds.</summary>
    public TimeSpan TimeOut { get; set; } = TimeSpan.FromSeconds(15);

    int TimeOutMilliseconds => (int)TimeOut.TotalMilliseconds;

    /// <param name="onResponse">Gets the response in a later <see cref="Update"/>. The request fails if this throws an exception.</param>
    public void GetHttpDataByJson(string url, string json, Action<string> onResponse)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out var address) && address.Scheme is "http" or "https")
            requests.Add((WebRequest.PostJson(url, json, TimeOutMilliseconds, MaxResponseBytes, keepOpen: false), onResponse));
        else
            Fail(url, "this isn't a web address");
    }

    /// <summary>Blocks the caller until there is a response. It is empty if the request fails.</summary>
    public string HttpGet(string url, string query)
    {
        using var request = WebRequest.Get(query.Length == 0 ? url : $"{url}?{query}", Math.Min(TimeOutMilliseconds, MaxBlockingMilliseconds), MaxResponseBytes);
        SpinWait.SpinUntil(() => request.Done);
        if (request.Error == null)
            return request.Text;
        Log.Warning($"{url}: {request.Error}");
        return "";
    }

    void HandleResponses()
    {
        for (int i = 0; i < requests.Count;)
        {
            var (request, onResponse) = requests[i];
            if (!request.Done)
            {
                i++;
                continue;
            }
            requests.RemoveAt(i);
            using (request)
                HandleResponse(request, onResponse);
        }
    }

    void HandleResponse(WebRequest request, Action<string> onResponse)
    {
        string? error = request.Error;
        try
        {
            if (error == null)
                onResponse(request.Text);
        }
        catch (Exception e)
        {
            error = e.Message;
        }
        if (error != null)
            Fail(request.Url, error);
    }

    void Fail(string url, string error)
    {
        Log.Warning($"No valid response from the login service at {url}: {error}");
        if (url == strLobbyURL)
            bIsReGetLobbyInfo = false;
        RaiseLater(GameEvents.GameNetNotconnect);
    }

    static int? ReadNumber(string? text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : null;
}
