namespace Game;

/// <summary>Logs the calls to the platform and their results. Only errors are logged unless <see cref="OZRIAPI.IsDebug"/> is set.</summary>
[NotReplaceable]
public static class OZRILog
{
    public const string Prefix = "OZRI : ";

    static Level threshold = Level.Log;

    public enum Level
    {
        /// <summary>As the threshold, this logs everything.</summary>
        None,
        Log,
        Warning,
        Error,
    }

    public static void SetLevel(Level level) => threshold = level;

    public static bool IsEnabled(Level level) => threshold <= level;

    public static void Log(string message)
    {
        if (IsEnabled(Level.Log))
            Engine.Log.Info(Prefix + message);
    }

    public static void LogWarning(string message)
    {
        if (IsEnabled(Level.Warning))
            Engine.Log.Warning(Prefix + message);
    }

    public static void LogError(string message)
    {
        if (IsEnabled(Level.Error))
            Engine.Log.Error(Prefix + message);
    }

    /// <summary>Logs a long text in several lines, because consoles truncate long ones. Ignores the level.</summary>
    public static void FullLog(string message)
    {
        const int MaxLineLength = 512;
        foreach (char[] part in message.Chunk(MaxLineLength))
            Engine.Log.Info(Prefix + new string(part));
    }
}
