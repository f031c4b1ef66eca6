using Engine;

namespace Game;

/// <summary>Sends the game's errors to the crash reporting services that the platform's settings name.</summary>
[NotReplaceable]
public static class CrashReports
{
    /// <summary>The supported services, by their names in the settings.</summary>
    static readonly Dictionary<string, (Action Init, Action<int> SetLevel)> reporters = new(StringComparer.OrdinalIgnoreCase)
    {
        [OZRIChannel.Plinx] = (Start, SetLevel),
        [OZRIChannel.Firebase] = (static () => OZRILog.LogWarning("Firebase isn't available on computers"), static _ => { }),
    };

    /// <summary>Replaced instead of changed, because the platform's library reads it on its own thread.</summary>
    static Func<OZRIBaseResult, string>[] observers = [];

    static bool isStarted;

    /// <summary>The lowest level that is reported, or null for crashes only.</summary>
    static LogLevel? minLevel = LogLevel.Error;

    /// <summary>Adds a function that can provide extra information for each report.</summary>
    public static void Add(Func<OZRIBaseResult, string> observer) => observers = [.. observers.Except([observer]), observer];

    public static void Remove(Func<OZRIBaseResult, string> observer) => observers = [.. observers.Except([observer])];

    public static void Init() => ForEach("", static reporter => reporter.Init());

    /// <param name="level">0 reports only crashes, 1 also errors, 2 and 3 also warnings, and 4 and 5 everything.</param>
    public static void SetAutoReportLogLevel(int level) => ForEach(OZRIChannel.Plinx, reporter => reporter.SetLevel(level));

    /// <summary>Returns the extra information of the first observer that succeeds.</summary>
    public static string GetExtra(string json)
    {
        var request = JsonSerializable.Read<OZRIBaseResult>(json);
        foreach (var observer in observers)
        {
            try
            {
                return observer(request);
            }
            catch (Exception e)
            {
                OZRILog.LogError(e.ToString());
            }
        }
        return "";
    }

    /// <param name="defaultChannels">The services that are used if the settings name none.</param>
    static void ForEach(string defaultChannels, Action<(Action Init, Action<int> SetLevel)> action)
    {
        string channels = OZRIAPI.GetConfig("ANALYTICS_CRASH_CHANNEL", "OZRI", defaultChannels);
        foreach (string channel in channels.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            if (reporters.TryGetValue(channel, out var reporter))
                action(reporter);
            else
                OZRILog.LogError($"current className is wrong,className=OZRI.OZRI{channel}Crash");
        }
    }

    static void SetLevel(int level)
    {
        if (level is >= 0 and <= 5)
            minLevel = level switch { 0 => null, 1 => LogLevel.Error, 2 or 3 => LogLevel.Warning, _ => LogLevel.Info };
    }

    static void Start()
    {
        if (isStarted)
            return;
        isStarted = true;
        Log.Written += static (level, line) =>
        {
            // Errors of the platform aren't reported to it, because reporting them might fail in the same way again.
            if (level >= minLevel && !line.StartsWith(OZRILog.Prefix, StringComparison.Ordinal))
                Report("LogError", line, "");
        };
        AppDomain.CurrentDomain.UnhandledException += static (_, e) =>
        {
            var crash = (Exception)e.ExceptionObject;
            Report(crash.GetType().Name, crash.Message, crash.StackTrace);
            OZRIAPI.Adapter.GameQuit();
        };
    }

    static void Report(string name, string message, string? stack) =>
        OZRIAPI.Adapter.ReportException(type: 0, name, message, stack, "{}");
}
