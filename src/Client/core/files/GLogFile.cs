using System.Globalization;
using Engine;

namespace Game;

/// <summary>One text file in which the milestones of connecting are noted, for a player's report.</summary>
[NotReplaceable]
public static class GLogFile
{
    /// <summary>In bytes; then it begins anew. So many tell of months.</summary>
    const int Longest = 1 << 20;

    public static bool bEnabledLogFile { get; set; } = true;

    public static string logFileUrl => Folders.Persistent + "/logForVrk.txt";

    /// <summary>Callers end their text with a line break themselves.</summary>
    public static void LogFile(string format, params object?[] args)
    {
        if (!bEnabledLogFile)
            return;
        if (new FileInfo(logFileUrl) is { Exists: true, Length: > Longest })
            ClearLog();
        string text = string.Format(CultureInfo.InvariantCulture, format, args);
        Write(() => File.AppendAllText(logFileUrl, Clock.Now.ToString(CultureInfo.InvariantCulture) + "----" + text));
    }

    public static void ClearLog() => Write(() => File.WriteAllText(logFileUrl, ""));

    public static void LogAlways(string text) => Engine.Log.Info(text);

    public static void LogError(string text) => Engine.Log.Error(text);

    /// <summary>A full disk must not stop a reconnect.</summary>
    static void Write(Action write)
    {
        try
        {
            Directory.CreateDirectory(Folders.Persistent);
            write();
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Engine.Log.Error($"The trace file {logFileUrl} can't be written", e);
        }
    }
}
