using Engine;

namespace Game;

/// <summary>Sends the game's errors to the platform's crash reports, if the platform's settings want that.</summary>
[NotReplaceable]
public static class CrashReports
{
    /// <summary>By the names that the settings have for them: how to begin, and how to say what is reported.</summary>
    static readonly Dictionary<string, (Action Init, Action<int> SetLevel)> reporters = new(StringComparer.OrdinalIgnoreCase)
    {
        [OZRIChannel.Plinx] = (Start, SetLevel),
        [OZRIChannel.Firebase] = (static () => OZRILog.LogWarning("Firebase isn't on this machine"), static _ => { }),
    };

    /// <summary>Changed as a whole: the library asks on a thread of its own.</summary>
    static Func<OZRIBaseResult, string>[] observers = [];

    static bool running;

    /// <summary>The least that is reported; none: crashes only.</summary>
    static LogLevel? least = LogLevel.Error;

    /// <summary>Whoever is added may tell what should stand in each report.</summary>
    public static void Add(Func<OZRIBaseResult, string> observer) => observers = [.. observers.Except([observer]), observer];

    public static void Remove(Func<OZRIBaseResult, string> observer) => observers = [.. observers.Except([observer])];

    public static void Init() => ForEach("", static reporter => reporter.Init());

    /// <param name="level">From 0, crashes only, over errors and warnings to 5, everything.</param>
    public static void SetAutoReportLogLevel(int level) => ForEach(OZRIChannel.Plinx, reporter => reporter.SetLevel(level));

    /// <summary>The answer of the first one who has any.</summary>
    public static string GetExtra(string json)
    {
        var question = JsonSerializable.Read<OZRIBaseResult>(json);
        foreach (var observer in observers)
        {
            try
            {
                return observer(question);
            }
            catch (Exception e)
            {
                OZRILog.LogError(e.ToString());
            }
        }
        return "";
    }

    /// <param name="otherwise">Those that are meant when the settings name none.</param>
    static void ForEach(string otherwise, Action<(Action Init, Action<int> SetLevel)> work)
    {
        string wanted = OZRIAPI.GetConfig("ANALYTICS_CRASH_CHANNEL", "OZRI", otherwise);
        foreach (string channel in wanted.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            if (reporters.TryGetValue(channel, out var reporter))
                work(reporter);
            else
                OZRILog.LogError($"current className is wrong,className=OZRI.OZRI{channel}Crash");
        }
    }

    static void SetLevel(int level)
    {
        if (level is >= 0 and <= 5)
            least = level switch { 0 => null, 1 => LogLevel.Error, 2 or 3 => LogLevel.Warning, _ => LogLevel.Info };
    }

    static void Start()
    {
        if (running)
            return;
        running = true;
        Log.Written += static (level, line) =>
        {
            // What goes wrong with the platform can't be told to it.
            if (level >= least && !line.StartsWith(OZRILog.Prefix, StringComparison.Ordinal))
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
        OZRIAPI.Adapter.ReportException(0, name, message, stack, "{}");
}
