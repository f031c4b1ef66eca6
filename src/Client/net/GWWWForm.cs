using System.Collections;
using System.Globalization;
using System.Text;
using Engine.Web;

namespace Game;

/// <summary>Posts named fields to a web address and raises how it went.</summary>
[NotReplaceable]
public sealed class GWWWForm(string url) : Dispatcher
{
    /// <summary>With the finished <see cref="WebRequest"/>.</summary>
    public const string EVENT_WWWFORM_SUCCESS = "event_wwwForm_success";

    /// <summary>With the error's text.</summary>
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

    /// <summary>Starts over when it is loading already.</summary>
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
        foreach (var add in fields)
            add(form);
        using var request = WebRequest.PostForm(Url, form);
        yield return request;
        BLoading = false;
        if (request.Error == null)
            DispatchEvent(EVENT_WWWFORM_SUCCESS, request);
        else
            DispatchEvent(EVENT_WWWFORM_ERROR, request.Error);
    }
}
