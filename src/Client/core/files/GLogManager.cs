/*
 * Filters log messages through static switches and hands those that pass to the engine's log. The
 * constructor loads most switches from preferences, so their initial values hold only until an
 * instance is created. The short overloads fill in a category or level and end in one central
 * method, which checks the global switch, then the category, then the level. The format methods
 * bypass it and test the same switches themselves. Memory messages take a separate path that
 * compares samples kept by name.
 */
using System.Globalization;
using Engine;

namespace Game;

/// <summary>Logs messages by category and level. Preferences turn most categories and all levels on or off.</summary>
[ForScripts]
public sealed class GLogManager
{
    /// <summary>
    /// Bytes in use at the last "start" sample of each name. Entries stay after a growth is logged,
    /// so later samples of that name are measured from the same start.
    /// </summary>
    readonly Dictionary<string, long> memInfo = [];

    public enum LogLevel
    {
        Normal,
        Warning,
        Error,
    }

    [ForScripts]
    public enum LogType
    {
        Prop,
        FMod,
        Resource,
        Animation,
        Net,
        Lua,
        Common,
        Memory,
    }

    GLogManager() => Init();

    public static GLogManager Instance => Singletons.Get<GLogManager>();

    public static bool BShowGlobalLog { get; set; } = true;

    public static bool BShowNormalLog { get; set; } = true;

    public static bool BShowWarningLog { get; set; } = true;

    public static bool BShowErrorLog { get; set; } = true;

    public static bool BShowCommonLog { get; set; }

    public static bool BShowLuaLog { get; set; } = true;

    /// <summary>Whether messages about properties of units are logged.</summary>
    public static bool BShowPropLog { get; set; }

    /// <summary>Whether messages about sounds are logged.</summary>
    public static bool BShowFMODLog { get; set; }

    public static bool BShowResLog { get; set; }

    /// <summary>
    /// Not loaded by Init, so it stays false until other code sets it.
    /// </summary>
    public static bool BShowMemoryLog { get; set; }

    /// <summary>
    /// Overwrites values set at run time when called again. The property names are the preference
    /// keys, so renaming a property also changes the key it is read from.
    /// </summary>
    public void Init()
    {
        BShowGlobalLog = PlayerPrefsExten.GetBool(nameof(BShowGlobalLog));
        BShowNormalLog = PlayerPrefsExten.GetBool(nameof(BShowNormalLog));
        BShowWarningLog = PlayerPrefsExten.GetBool(nameof(BShowWarningLog));
        BShowErrorLog = PlayerPrefsExten.GetBool(nameof(BShowErrorLog));
        BShowCommonLog = PlayerPrefsExten.GetBool(nameof(BShowCommonLog));
        BShowLuaLog = PlayerPrefsExten.GetBool(nameof(BShowLuaLog));
        BShowPropLog = PlayerPrefsExten.GetBool(nameof(BShowPropLog));
        BShowFMODLog = PlayerPrefsExten.GetBool(nameof(BShowFMODLog));
        BShowResLog = PlayerPrefsExten.GetBool(nameof(BShowResLog));
    }

    public void Log(LogType type, LogLevel level, string content, params string[] values)
    {
        if (!BShowGlobalLog)
            return;
        // Memory messages skip the category and level switches. Their content is the sample name
        // and the first value is the mode; without a value nothing is sampled.
        if (type == LogType.Memory)
        {
            if (BShowMemoryLog && values.Length > 0)
                SampleMemory(content, values[0]);
            return;
        }
        if (!Shows(type))
            return;
        // Joined without separators: "hp", "=", "5" gives "hp=5". Braces are plain text here,
        // unlike in the format methods.
        string details = content + string.Concat(values);
        if (level == LogLevel.Error && BShowErrorLog)
            Engine.Log.Error($"LogType: {type}  {details}");
        else if (level == LogLevel.Warning && BShowWarningLog)
            Engine.Log.Warning($"LogType: {type}  {details}");
        else if (level == LogLevel.Normal && BShowNormalLog)
            Engine.Log.Info($"{Now} LogType: {type}  {details}");
    }

    public void Log(string content, params string[] values) => Log(LogType.Common, LogLevel.Normal, content, values);

    public void Log(LogType type, string content, params string[] values) => Log(type, LogLevel.Normal, content, values);

    public void LogWarning(string content, params string[] values) => Log(LogType.Common, LogLevel.Warning, content, values);

    public void LogWarning(LogType type, string content, params string[] values) => Log(type, LogLevel.Warning, content, values);

    public void LogError(string content, params string[] values) => Log(LogType.Common, LogLevel.Error, content, values);

    public void LogError(LogType type, string content, params string[] values) => Log(type, LogLevel.Error, content, values);

    /// <summary>
    /// Formats only after the switches pass, so a malformed format throws only while this output is
    /// on.
    /// </summary>
    public void LogFormat(string format, params object?[] args)
    {
        if (BShowGlobalLog && BShowNormalLog && BShowCommonLog)
            Engine.Log.Info(string.Format(CultureInfo.InvariantCulture, format, args));
    }

    public void LogWarningFormat(string format, params object?[] args)
    {
        if (BShowGlobalLog && BShowWarningLog && BShowCommonLog)
            Engine.Log.Warning(string.Format(CultureInfo.InvariantCulture, format, args));
    }

    public void LogErrorFormat(string format, params object?[] args)
    {
        if (BShowGlobalLog && BShowErrorLog && BShowCommonLog)
            Engine.Log.Error(string.Format(CultureInfo.InvariantCulture, format, args));
    }

    static string Now => ((float)Clock.RealTime).ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Net falls to the default, so only the global and level switches can silence it. Animation is
    /// off whatever the preferences say.
    /// </summary>
    static bool Shows(LogType type) => type switch
    {
        LogType.Prop => BShowPropLog,
        LogType.FMod => BShowFMODLog,
        LogType.Resource => BShowResLog,
        LogType.Lua => BShowLuaLog,
        LogType.Common => BShowCommonLog,
        LogType.Animation => false,
        _ => true,
    };

    /// <summary>The mode "start" records how much memory is used. Any other mode logs how much it has grown since.</summary>
    void SampleMemory(string name, string mode)
    {
        // Doesn't force a collection, so garbage counts as used and the growth can be negative if
        // a collection ran in between.
        long total = GC.GetTotalMemory(forceFullCollection: false);
        // With 5000 bytes at "start" and 5200 later, 200 is logged. A name without a start logs
        // nothing.
        if (mode == "start")
            memInfo[name] = total;
        else if (memInfo.TryGetValue(name, out long before))
            Engine.Log.Info($"{Now} LogType: {LogType.Memory}  {name} increase memory {total - before}");
    }
}
