namespace Game;

/// <summary>What the calls to the platform and its answers write to the console. By default that is errors only.</summary>
[NotReplaceable]
public static class OZRILog
{
    public const string Prefix = "OZRI : ";

    static Level threshold = Level.Log;

    public enum Level
    {
        None,
        Log,
        Warning,
        Error,
    }

    public static void SetLevel(Level level) => threshold = level;

    public static bool Shows(Level level) => threshold <= level;

    public static void Log(string message)
    {
        if (Shows(Level.Log))
            Engine.Log.Info(Prefix + message);
    }

    public static void LogWarning(string message)
    {
        if (Shows(Level.Warning))
            Engine.Log.Warning(Prefix + message);
    }

    public static void LogError(string message)
    {
        if (Shows(Level.Error))
            Engine.Log.Error(Prefix + message);
    }

    /// <summary>Writes a long text whole, whatever the level: consoles cut long lines.</summary>
    public static void FullLog(string message)
    {
        const int Longest = 512;
        foreach (char[] piece in message.Chunk(Longest))
            Engine.Log.Info(Prefix + new string(piece));
    }
}
