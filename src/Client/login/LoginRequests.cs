using Engine;
using Engine.Web;

namespace Game;

/// <summary>The running requests to the login service. Logins can be cancelled, so that a late response doesn't log the player in.</summary>
/// <param name="onError">Gets the URL and the error of a failed request. It also fails if its handler throws an exception.</param>
[NotReplaceable]
sealed class LoginRequests(Action<string, string> onError)
{
    const int MaxResponseBytes = 1 << 20;

    /// <summary>How many milliseconds a response may block the caller.</summary>
    const int MaxBlockingMilliseconds = 3000;

    readonly List<Running> running = [];

    public enum Purpose
    {
        Other,

        /// <summary>A login, or the position in the queue for one.</summary>
        Login,

        /// <summary>The login for the server that the player has chosen.</summary>
        SecondLogin,
    }

    /// <summary>How long a request may take, including its response. On a busy machine, this takes seconds.</summary>
    public TimeSpan Timeout { get; set; } = TimeSpan.FromSeconds(15);

    int TimeoutMilliseconds => (int)Timeout.TotalMilliseconds;

    public bool Has(Purpose purpose) => running.Exists(request => request.Purpose == purpose);

    public void Post(string url, string json, Action<string> onResponse, Purpose purpose) => running.Add(new Running(
        WebRequest.PostJson(url, json, TimeoutMilliseconds, MaxResponseBytes, keepOpen: false), onResponse, purpose));

    /// <summary>Blocks the caller until there is a response. It is empty if the request fails.</summary>
    public string Get(string url)
    {
        using var request = WebRequest.Get(url, Math.Min(TimeoutMilliseconds, MaxBlockingMilliseconds), MaxResponseBytes);
        SpinWait.SpinUntil(() => request.Done);
        if (request.Error == null)
            return request.Text;
        Log.Warning($"{url}: {request.Error}");
        return "";
    }

    public void CancelLogins() => running.RemoveAll(static request =>
    {
        if (request.Purpose == Purpose.Other)
            return false;
        request.Web.Dispose();
        return true;
    });

    /// <returns>False if there is no response to handle.</returns>
    public bool HandleNext()
    {
        int index = running.FindIndex(static request => request.Web.Done);
        if (index < 0)
            return false;
        using var web = running[index].Web;
        var onResponse = running[index].OnResponse;
        running.RemoveAt(index);
        string? error = web.Error;
        try
        {
            if (error == null)
                onResponse(web.Text);
        }
        catch (Exception e)
        {
            error = e.Message;
        }
        if (error != null)
            onError(web.Url, error);
        return true;
    }

    readonly record struct Running(WebRequest Web, Action<string> OnResponse, Purpose Purpose);
}
