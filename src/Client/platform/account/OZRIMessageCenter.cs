using System.Collections.Concurrent;
using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Receives the results of the platform's library on any thread. Passes on one of them in each frame, on the main thread and in
/// their order.
/// </summary>
[NotReplaceable]
public sealed class OZRIMessageCenter : EngineSingleton<OZRIMessageCenter>
{
    /// <summary>Separates id and JSON on platforms that can only send a single text.</summary>
    const string Separator = "@&@";

    static readonly ConcurrentQueue<(int MethodId, string Json)> results = new();

    static volatile string wakeUpLoginRet = "";

    /// <summary>Whether the duration of each frame is reported.</summary>
    public bool ReportsFrames { get; set; }

    /// <summary>Called by the library. Exceptions must not get back into it, because they would crash the program.</summary>
    /// <returns>A response for the library, which is usually empty.</returns>
    public static string OnOZRIResult(int methodId, string json)
    {
        try
        {
            if (OZRILog.IsEnabled(OZRILog.Level.Log))
                OZRILog.Log($"OnOZRIResult, the methodId is ( {methodId} )  result=\n {Secrets.HideInJson(json)}");
            switch ((OZRIMethodID)methodId)
            {
                case OZRIMethodID.OZRI_AUTH_GET_AUTH_RESULT:
                    OZRILog.LogError("OZRI_AUTH_GETAUTHRESULT");
                    return "";
                case OZRIMethodID.OZRI_AUTH_WAKEUP:
                    wakeUpLoginRet = json;
                    break;
                case OZRIMethodID.OZRI_WEBVIEW_JS_CALL:
                    Dispatch(methodId, json);
                    return "";
                case OZRIMethodID.OZRI_ANALYTICS_CRASH_EXTRA_MESSAGE:
                    return CrashReports.GetExtra(json);
            }
            results.Enqueue((methodId, json));
        }
        catch (Exception e)
        {
            OZRILog.LogError($"{e.Message}   \n{e.StackTrace}");
        }
        return "";
    }

    /// <summary>The account with which another program has started the game, or null.</summary>
    public static OZRIAuthResult? GetWakeUpLoginRet() =>
        wakeUpLoginRet.Length == 0 ? null : JsonSerializable.Read<OZRIAuthResult>(wakeUpLoginRet);

    public static void ClearWakeUpLoginRet() => wakeUpLoginRet = "";

    /// <summary>For platforms that can only send texts. They are encoded in Base64.</summary>
    public void OnOZRIMessage(string result)
    {
        string text = Encoding.UTF8.GetString(Convert.FromBase64String(result));
        if (text.Split(Separator, 2) is [var id, var json])
            OnOZRIResult(int.Parse(id), json);
        else
            OZRILog.LogError("Error Result, resultJson=" + Secrets.HideInJson(text));
    }

    /// <summary>Like <see cref="OnOZRIMessage"/>, but the text isn't encoded, and everything after a second separator is ignored.</summary>
    public void OnWakeLogin(string result)
    {
        string[] parts = result.Split(Separator);
        OnOZRIResult(int.Parse(parts[0]), parts[1]);
    }

    protected override void OnWake()
    {
        base.OnWake();
        Object.Name = nameof(OZRIMessageCenter);
    }

    protected override void OnFrame()
    {
        if (ReportsFrames)
            OZRIAPI.PostFrameTimeInSession(Clock.UnscaledFrameTime);
        if (!results.TryDequeue(out var result))
            return;
        try
        {
            Dispatch(result.MethodId, result.Json);
        }
        catch (Exception e)
        {
            OZRILog.LogError($"{e.Message}   \n{e.StackTrace}");
        }
    }

    protected override void OnDestroy() => OZRIAPI.Adapter.GameQuit();

    static void Dispatch(int methodId, string json)
    {
        var kind = OZRIResults.KindOf(methodId);
        OZRILog.Log($"the className is {kind?.Service}, methodName=  {kind?.Operation}");
        kind?.Dispatch(json);
    }
}
