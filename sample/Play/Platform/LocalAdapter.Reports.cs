/*
 * Turns analytics, performance and error calls into JSON records and appends them to a text file.
 * The public methods build the record on the calling thread, and Enqueue's task chain then writes
 * one record after the other, in the order of the calls. Frame times and latencies are first
 * gathered in fields, until WriteFrames makes one record of them and resets them. Values set with
 * SetCrashUserValue stay and are copied into later exception reports.
 */
using System.Text.Json.Nodes;
using Engine;
using Game;
using static Game.OZRIMethodID;

namespace Play;

// Reports are written to a file, which players can send to the customer service.
public sealed partial class LocalAdapter
{
    /// <summary>A larger file is renamed, and a new one is started.</summary>
    const int MaxFileSize = 1 << 20;

    /// <summary>
    /// Locked while it is read or changed, so that one thread can set a value while another reports
    /// an exception.
    /// </summary>
    readonly Dictionary<string, string> crashValues = [];
    string session = "";
    int frames;
    float frameSeconds;
    float longestFrame;
    int longestDelay;
    int deviceLevel;

    static string ReportFile => Path.Combine(Folders.Persistent, "Reports.txt");

    /// <summary>
    /// The parameters are parsed before queuing, so malformed JSON throws to the caller and doesn't
    /// reach Enqueue's error log.
    /// </summary>
    public void ReportEvent(string? eventName, string paramsJson, string? specificChannel, string extraJson) =>
        Report("event", new JsonObject
        {
            ["name"] = eventName,
            ["channel"] = specificChannel,
            ["values"] = JsonNode.Parse(paramsJson),
        });

    public void ReportBinary(string? eventName, string? data, int length, string? specificChannel) =>
        Report("event", new JsonObject { ["name"] = eventName, ["channel"] = specificChannel, ["length"] = length });

    public void ReportCustomEventStep(
        string? eventName, uint step, string? stepName, bool result, int errorCode, string? paramsJson) =>
        Report("step", new JsonObject
        {
            ["event"] = eventName,
            ["step"] = step,
            ["name"] = stepName,
            ["done"] = result,
            ["error"] = errorCode,
        });

    public void ReportLoginStep(uint step, string? stepName, bool result, int errorCode, string? paramsJson) =>
        ReportCustomEventStep("Login", step, stepName, result, errorCode, paramsJson);

    // The performance in a session, which is a part of the game such as a level. Written when the session ends.

    public void MarkSessionLoad(string? sessionName)
    {
        // Must come before the new name is set, because WriteFrames files the figures under the
        // old name and then clears it.
        WriteFrames();
        session = sessionName ?? "";
    }

    public void MarkSessionClosed() => WriteFrames();

    public void PostFrameTimeInSession(float deltaSeconds)
    {
        frames++;
        frameSeconds += deltaSeconds;
        longestFrame = Math.Max(longestFrame, deltaSeconds);
    }

    public void PostNetworkLatencyInSession(int latencyMs) => longestDelay = Math.Max(longestDelay, latencyMs);

    // Errors and crashes.

    public void ReportException(int type, string? name, string? message, string? stack, string paramsJson)
    {
        var report = new JsonObject { ["name"] = name, ["message"] = message, ["stack"] = stack };
        // Copied at the time of the call, so later changes of the values don't affect this report.
        lock (crashValues)
        {
            foreach (var (key, value) in crashValues)
                report[key] = value;
        }
        Enqueue(() =>
        {
            string request = new JsonObject { ["method_id"] = (int)OZRI_ANALYTICS_CRASH_EXTRA_MESSAGE }.ToJsonString();
            report["extra"] = callback?.Invoke((int)OZRI_ANALYTICS_CRASH_EXTRA_MESSAGE, request);
            Write("error", report);
        });
    }

    public void LogCrashInfo(int level, string? tag, string? log) =>
        Report("note", new JsonObject { ["level"] = level, ["tag"] = tag, ["text"] = log });

    public void SetCrashUserValue(string? key, string? value)
    {
        lock (crashValues)
            crashValues[key ?? ""] = value ?? "";
    }

    public void SetCrashUserId(string? userId) => SetCrashUserValue("user", userId);

    public void SetCrashCallback() { }

    // The device.

    public string GetInstanceID(string? channel) => "";

    public int GetDeviceLevel() => deviceLevel;

    public void QueryDeviceLevel() =>
        SendResult(OZRI_ANALYTICS_QUERY_DEVICE_LEVEL, new JsonObject { ["device_level"] = deviceLevel });

    public void SetDeviceLevel(int level) => deviceLevel = level;

    /// <summary>False, because the game already reports the time of each frame. Otherwise, each would count twice.</summary>
    public bool IsDeviceInfoCollectEnable(string deviceInfoName) => false;

    void WriteFrames()
    {
        // Without frames the average would divide by zero, and without a name the figures belong
        // to no session. They are reset in both cases, so frames between two sessions don't count
        // for the next. Frames of 0.02, 0.02 and 0.05 seconds give an average of 0.09 / 3 = 0.03
        // and a longest of 0.05.
        if (frames > 0 && session.Length > 0)
        {
            Report("frames", new JsonObject
            {
                ["session"] = session,
                ["frames"] = frames,
                ["average"] = frameSeconds / frames,
                ["longest"] = longestFrame,
                ["delay"] = longestDelay,
            });
        }
        (session, frames, frameSeconds, longestFrame, longestDelay) = ("", 0, 0, 0, 0);
    }

    void Report(string kind, JsonObject report) => Enqueue(() => Write(kind, report));

    static void Write(string kind, JsonObject report)
    {
        // Puts the time and kind first. The time is that of writing, which can be later than the
        // call.
        report.Insert(0, "time", $"{Clock.UtcNow:u}");
        report.Insert(1, "kind", kind);
        try
        {
            // The size is checked before appending, so a file can exceed 1,048,576 bytes by its
            // last record. Renaming replaces the older file, so at most two remain.
            if (new FileInfo(ReportFile) is { Exists: true, Length: > MaxFileSize })
                File.Move(ReportFile, ReportFile + ".old", overwrite: true);
            // Appending creates a missing file, but not a missing folder.
            Directory.CreateDirectory(Folders.Persistent);
            File.AppendAllText(ReportFile, Json.Write(report) + "\n");
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // Only a warning: an error would be reported too, which would fail in the same way, and so on.
            OZRILog.LogWarning($"A report can't be written: {e.Message}");
        }
    }
}
