using System.Collections.Concurrent;
using System.Text;
using Engine;

namespace Game;

/// <summary>
/// Takes the answers of the platform's library, on whatever thread it gives them, and hands one out in each frame on the main
/// thread, in the order in which they came.
/// </summary>
[NotReplaceable]
public sealed class OZRIMessageCenter : EngineSingleton<OZRIMessageCenter>
{
    /// <summary>Between id and text, where a platform can send one text only.</summary>
    const string Separator = "@&@";

    static readonly ConcurrentQueue<(int MethodId, string Json)> answers = new();

    static volatile string wakeUpLoginRet = "";

    /// <summary>Whether the duration of each frame is reported.</summary>
    public bool ReportsFrames { get; set; }

    /// <summary>Nothing that fails here gets back into the library, where it would end the program.</summary>
    /// <returns>What the library wants to know; mostly nothing.</returns>
    public static string OnOZRIResult(int methodId, string json)
    {
        try
        {
            if (OZRILog.Shows(OZRILog.Level.Log))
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
                    Route(methodId, json);
                    return "";
                case OZRIMethodID.OZRI_ANALYTICS_CRASH_EXTRA_MESSAGE:
                    return CrashReports.GetExtra(json);
            }
            answers.Enqueue((methodId, json));
        }
        catch (Exception e)
        {
            OZRILog.LogError($"{e.Message}   \n{e.StackTrace}");
        }
        return "";
    }

    /// <summary>As whom another program has opened the game; none if it was opened otherwise.</summary>
    public static OZRIAuthResult? GetWakeUpLoginRet() =>
        wakeUpLoginRet.Length == 0 ? null : JsonSerializable.Read<OZRIAuthResult>(wakeUpLoginRet);

    public static void ClearWakeUpLoginRet() => wakeUpLoginRet = "";

    /// <summary>For platforms that can only send texts to objects, in Base64.</summary>
    public void OnOZRIMessage(string result)
    {
        string text = Encoding.UTF8.GetString(Convert.FromBase64String(result));
        if (text.Split(Separator, 2) is [var id, var json])
            OnOZRIResult(int.Parse(id), json);
        else
            OZRILog.LogError("Error Result, resultJson=" + Secrets.HideInJson(text));
    }

    /// <summary>The same as plain text, which ends where the separator comes again.</summary>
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
        if (!answers.TryDequeue(out var answer))
            return;
        try
        {
            Route(answer.MethodId, answer.Json);
        }
        catch (Exception e)
        {
            OZRILog.LogError($"{e.Message}   \n{e.StackTrace}");
        }
    }

    /// <summary>The program ends.</summary>
    protected override void OnDestroy() => OZRIAPI.Adapter.GameQuit();

    static void Route(int methodId, string json)
    {
        var kind = OZRIResults.KindOf(methodId);
        OZRILog.Log($"the className is {kind?.Service}, methodName=  {kind?.Operation}");
        kind?.Dispatch(json);
    }
}
