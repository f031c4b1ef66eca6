using System.Globalization;
using Engine;

namespace Game;

/// <summary>A log file about connections, which players can attach to their reports.</summary>
[NotReplaceable]
public static class GLogFile
{
    /// <summary>In bytes. A larger file is cleared.</summary>
    const int MaxLength = 1 << 20;

    public static bool bEnabledLogFile { get; set; } = true;

    public static string logFileUrl => Folders.Persistent + "/logForVrk.txt";

    /// <summary>The text must end with a line break.</summary>
    public static void LogFile(string format, params object?[] args)
    {
        if (!bEnabledLogFile)
            return;
        if (new FileInfo(logFileUrl) is { Exists: true, Length: > MaxLength })
            ClearLog();
        string text = string.Format(CultureInfo.InvariantCulture, format, args);
        Write(() => File.AppendAllText(logFileUrl, Clock.Now.ToString(CultureInfo.InvariantCulture) + "----" + text));
    }

    public static void ClearLog() => Write(() => File.WriteAllText(logFileUrl, ""));

    /// <summary>Writes to the game's general log, not to this file.</summary>
    public static void LogAlways(string text) => Engine.Log.Info(text);

    /// <inheritdoc cref="LogAlways"/>
    public static void LogError(string text) => Engine.Log.Error(text);

    /// <summary>An error, such as a full disk, must not prevent a reconnect.</summary>
    static void Write(Action write)
    {
        try
        {
            Directory.CreateDirectory(Folders.Persistent);
            write();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.Log.Error($"The log file {logFileUrl} can't be written", e);
        }
    }
}
