namespace Engine;

[ForScripts]
public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>The program's console: everything that a developer or a player's report should show goes through here.</summary>
[ForScripts]
public static class Log
{
    /// <summary>Called with every line, on the thread that wrote it.</summary>
    public static event Action<LogLevel, string>? Written;

    public static void Info(string text) => Write(LogLevel.Info, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    /// <param name="doing">What was being done, as the start of a sentence: "Loading meadow.png".</param>
    public static void Error(string doing, Exception exception) => Write(LogLevel.Error, $"{doing}: {exception}");

    static void Write(LogLevel level, string text)
    {
        (level == LogLevel.Info ? Console.Out : Console.Error).WriteLine(text);
        Written?.Invoke(level, text);
    }
}
