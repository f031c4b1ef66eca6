using System.Collections;
using System.Globalization;
using System.Text;
using Engine.Web;

namespace Game;

/// <summary>Posts a form to a URL and raises an event with the result.</summary>
[NotReplaceable]
public sealed class GWWWForm(string url) : Dispatcher
{
    /// <summary>Its data is the <see cref="WebRequest"/>.</summary>
    public const string EVENT_WWWFORM_SUCCESS = "event_wwwForm_success";

    /// <summary>Its data is the error message.</summary>
    public const string EVENT_WWWFORM_ERROR = "event_wwwForm_error";

    readonly List<Action<WebForm>> fields = [];
    CoroutineItem? loading;

    public string Url { get; set; } = url;

    public bool BLoading { get; private set; }

    public void AddField(string fieldName, int value) => AddField(fieldName, value.ToString(CultureInfo.InvariantCulture));

    public void AddField(string fieldName, string value, Encoding? encoding = null) =>
        fields.Add(form => form.Add(fieldName, value, encoding));

    public void AddBinaryData(string fieldName, byte[] contents, string? fileName = null, string? mimeType = null) =>
        fields.Add(form => form.Add(fieldName, contents, fileName, mimeType));

    public void ClearField() => fields.Clear();

    /// <summary>Sends the form. Cancels a request that is still running.</summary>
    public void Load()
    {
        if (BLoading)
            loading?.Stop();
        BLoading = true;
        loading = GCore.Instance!.CoroutinePool.StartCoroutine(LoadSync);
    }

    IEnumerator LoadSync()
    {
        var form = new WebForm();
        string? error = Fill(form);
        if (error == null)
        {
            using var request = WebRequest.PostForm(Url, form);
            yield return request;
            error = request.Error;
            if (error == null)
            {
                BLoading = false;
                DispatchEvent(EVENT_WWWFORM_SUCCESS, request);
                yield break;
            }
        }
        BLoading = false;
        DispatchEvent(EVENT_WWWFORM_ERROR, error);
    }

    /// <returns>Null, or an error message if a field is invalid, such as its MIME type.</returns>
    string? Fill(WebForm form)
    {
        try
        {
            foreach (var add in fields)
                add(form);
            return null;
        }
        catch (Exception e) when (e is FormatException or ArgumentException)
        {
            return e.Message;
        }
    }
}
