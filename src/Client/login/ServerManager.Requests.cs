using System.Globalization;
using Engine;
using Engine.Web;

namespace Game;

// How requests reach the login service, and their answers the main thread.
public sealed partial class ServerManager
{
    const int LargestAnswer = 1 << 20;

    /// <summary>Milliseconds that a caller may stand still for an answer.</summary>
    const int LongestStop = 3000;

    readonly List<(WebRequest Request, Action<string> Take)> requests = [];

    /// <summary>For a whole request and its answer, which takes a busy machine seconds.</summary>
    public TimeSpan TimeOut { get; set; } = TimeSpan.FromSeconds(15);

    int TimeOutMilliseconds => (int)TimeOut.TotalMilliseconds;

    /// <param name="take">Gets the answer in a later <see cref="Update"/>. If it fails on it, there was no answer.</param>
    public void GetHttpDataByJson(string url, string json, Action<string> take)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out var address) && address.Scheme is "http" or "https")
            requests.Add((WebRequest.PostJson(url, json, TimeOutMilliseconds, LargestAnswer, keepOpen: false), take));
        else
            Fail(url, "that is no web address");
    }

    /// <summary>Keeps its caller waiting until there is an answer. A failure gives an empty one.</summary>
    public string HttpGet(string url, string query)
    {
        using var request = WebRequest.Get(query.Length == 0 ? url : $"{url}?{query}", Math.Min(TimeOutMilliseconds, LongestStop), LargestAnswer);
        SpinWait.SpinUntil(() => request.Done);
        if (request.Error == null)
            return request.Text;
        Log.Warning($"{url}: {request.Error}");
        return "";
    }

    void TakeAnswers()
    {
        for (int i = 0; i < requests.Count;)
        {
            var (request, take) = requests[i];
            if (!request.Done)
            {
                i++;
                continue;
            }
            requests.RemoveAt(i);
            using (request)
                TakeAnswer(request, take);
        }
    }

    void TakeAnswer(WebRequest request, Action<string> take)
    {
        string? error = request.Error;
        try
        {
            if (error == null)
                take(request.Text);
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
        Log.Warning($"The login service gives no usable answer at {url}: {error}");
        if (url == strLobbyURL)
            bIsReGetLobbyInfo = false;
        Raise(GameEvents.GameNetNotconnect);
    }

    static int? ReadNumber(string? text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number) ? number : null;
}
