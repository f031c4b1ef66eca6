using Engine;

namespace Game;

/// <summary>Sends the game's errors to the platform's crash reports, if the platform's settings want that.</summary>
[NotReplaceable]
public static class CrashReports
{
    const string Reporter = "Plinx";

    /// <summary>Changed as a whole: the library asks on a thread of its own.</summary>
    static Func<OZRIBaseResult, string>[] observers = [];

    static bool running;

    /// <summary>Whoever is added may tell what should stand in each report.</summary>
    public static void Add(Func<OZRIBaseResult, string> observer) => observers = [.. observers.Except([observer]), observer];

    public static void Remove(Func<OZRIBaseResult, string> observer) => observers = [.. observers.Except([observer])];

    public static void Init()
    {
        string wanted = OZRIAPI.GetConfig("ANALYTICS_CRASH_CHANNEL", "OZRI", "");
        foreach (string channel in wanted.Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            if (channel.Equals(Reporter, StringComparison.OrdinalIgnoreCase))
                Start();
            else
                OZRILog.LogError($"current className is wrong,className=OZRI.OZRI{channel}Crash");
        }
    }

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

    static void Start()
    {
        if (running)
            return;
        running = true;
        Log.Written += static (level, line) =>
        {
            // What goes wrong with the platform can't be told to it.
            if (level == LogLevel.Error && !line.StartsWith(OZRILog.Prefix, StringComparison.Ordinal))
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
