using System.Globalization;

namespace Game;

/// <summary>
/// The game's side of the platform's library: what it is asked goes through here, what it answers to <see cref="OZRIResults"/>.
/// </summary>
[NotReplaceable]
public static partial class OZRIAPI
{
    /// <summary>Without the guard, for what is told each frame and must make no garbage.</summary>
    static IOzriAdapter? library;

    /// <summary>Before the start: everything is to be logged, not only errors.</summary>
    public static bool IsDebug { get; set; }

    /// <summary>The library's operations. Until the start, none does anything but log that there is no library.</summary>
    public static IOzriAdapter Adapter { get; private set; } = GuardedAdapter.Around(null);

    /// <summary>Starts the library; only the first call counts.</summary>
    public static void InitSDK(IOzriAdapter adapter)
    {
        if (library != null)
            return;
        library = adapter;
        Adapter = GuardedAdapter.Around(adapter);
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

    /// <summary>From now on the frames belong to this part of the game.</summary>
    public static void MarkSessionLoad(string sessionName)
    {
        OZRIMessageCenter.Instance.ReportsFrames = Adapter.IsDeviceInfoCollectEnable("frame_time");
        Adapter.MarkSessionLoad(sessionName);
    }

    public static void MarkSessionClosed()
    {
        OZRIMessageCenter.Instance.ReportsFrames = false;
        Adapter.MarkSessionClosed();
    }

    /// <summary>Nobody is followed from program to program, so there is nothing to ask for.</summary>
    public static void RequestTrackingAuthorization() => OZRILog.LogWarning("function not support");

    /// <summary>A setting of the platform. Of switches, only "1" is on.</summary>
    /// <exception cref="FormatException">The setting is no <typeparamref name="T"/>.</exception>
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
