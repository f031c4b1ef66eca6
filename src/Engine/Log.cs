namespace Engine;

[ForScripts]
public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <summary>The log of the program. Messages go to the console and to listeners.</summary>
[ForScripts]
public static class Log
{
    /// <summary>Raised for each message, on the thread that logged it.</summary>
    public static event Action<LogLevel, string>? Written;

    public static void Info(string text) => Write(LogLevel.Info, text);

    public static void Warning(string text) => Write(LogLevel.Warning, text);

    public static void Error(string text) => Write(LogLevel.Error, text);

    /// <param name="failure">What has failed, for example "The scene can't be loaded". The exception is appended.</param>
    public static void Error(string failure, Exception exception) => Write(LogLevel.Error, $"{failure}: {exception}");

    static void Write(LogLevel level, string text)
    {
        (level == LogLevel.Info ? Console.Out : Console.Error).WriteLine(text);
        Written?.Invoke(level, text);
    }
}
