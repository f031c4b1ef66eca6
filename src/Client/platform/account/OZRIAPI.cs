using System.Globalization;

namespace Game;

/// <summary>
/// The game's access to the platform's library. Requests are sent here, and the results arrive in <see cref="OZRIResults"/>.
/// </summary>
[NotReplaceable]
public static partial class OZRIAPI
{
    /// <summary>The library without <see cref="GuardedAdapter"/>, for calls in each frame. They must not allocate memory.</summary>
    static IOzriAdapter? library;

    /// <summary>Whether to log everything instead of errors only. Set it before <see cref="InitSDK"/>.</summary>
    public static bool IsDebug { get; set; }

    /// <summary>The library's operations. Before <see cref="InitSDK"/>, they only log that there is no library.</summary>
    public static IOzriAdapter Adapter { get; private set; } = GuardedAdapter.Wrap(null);

    /// <summary>Starts the library. Further calls do nothing.</summary>
    public static void InitSDK(IOzriAdapter adapter)
    {
        if (library != null)
            return;
        library = adapter;
        Adapter = GuardedAdapter.Wrap(adapter);
        OZRILog.SetLevel(IsDebug ? OZRILog.Level.Log : OZRILog.Level.Error);
        Adapter.GameStart();
        _ = OZRIMessageCenter.Instance;
        Adapter.SetCallback(OZRIMessageCenter.OnOZRIResult);
        CrashReports.Init();
        OZRILog.Log("OZRI initialed !");
    }

    public static void PostFrameTimeInSession(float deltaSeconds)
    {
        try
        {
            library?.PostFrameTimeInSession(deltaSeconds);
        }
        catch (Exception e)
        {
            OZRILog.LogError($"PostFrameTimeInSession with unknown error = \n{e.Message}\n{e.StackTrace}");
        }
    }

    /// <summary>Starts a performance report about a part of the game, such as a level.</summary>
    public static void MarkSessionLoad(string sessionName)
    {
        OZRIMessageCenter.Instance.ReportsFrames = Adapter.IsDeviceInfoCollectEnable("frame_time");
        Adapter.MarkSessionLoad(sessionName);
    }

    /// <summary>Ends the report that <see cref="MarkSessionLoad"/> has started.</summary>
    public static void MarkSessionClosed()
    {
        OZRIMessageCenter.Instance.ReportsFrames = false;
        Adapter.MarkSessionClosed();
    }

    /// <summary>Not supported, because the game doesn't track players across programs.</summary>
    public static void RequestTrackingAuthorization() => OZRILog.LogWarning("function not support");

    /// <summary>Returns a setting of the platform. A boolean is only true if the setting is "1".</summary>
    /// <exception cref="FormatException">The setting can't be converted to <typeparamref name="T"/>.</exception>
    public static T GetConfig<T>(string key, string project, T defValue) where T : IConvertible
    {
        string? value = Adapter.GetConfig(key, project);
        if (string.IsNullOrEmpty(value))
            return defValue;
        return typeof(T) == typeof(bool)
            ? (T)(object)(value == "1")
            : (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture);
    }
}
