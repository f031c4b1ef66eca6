using System.Globalization;
using System.Text.Json;
using Engine;

namespace Game;

// The folder of recordings, and which of them is played next. A run of the client plays one; whoever starts it starts the
// next run as long as one is due.
public sealed partial class GKATManager
{
    const string Due = "1";
    const string NotDue = "0";
    const string FilePrefix = "AutoTest";
    const string FileTime = "yyyy-MM-dd-HH-mm-ss";

    GKATState state = new();

    /// <summary>What is being played, or where this run's recording belongs.</summary>
    public string CurrentFile { get; private set; } = "";

    /// <summary>Whether those that were chosen are played again and again.</summary>
    public SimulateMode Mode { get => state.Mode; set => state.Mode = value; }

    /// <summary>Those that are played one after the other.</summary>
    public IReadOnlyList<string> Chosen => state.Chosen ?? [];

    /// <summary>Recordings are written, and expected to be, so that only this tool can read them.</summary>
    public bool Enciphered { get; set; }

    public static string Folder => Path.Combine(Folders.Persistent, "AutoTestDir");

    static string StateFile => Path.Combine(Folder, "State");

    static string Marker => Path.Combine(Folder, "FindPos.txt");

    /// <summary>All recordings there are, the newest first.</summary>
    public static List<string> FindRecordings() => !Directory.Exists(Folder) ? [] :
        [.. Directory.EnumerateFiles(Folder, FilePrefix + "*", SearchOption.AllDirectories).OrderDescending(StringComparer.Ordinal)];

    /// <summary>
    /// Whether another run of the client is due. It says itself whether there is one after it, so whoever closes it ends them
    /// all.
    /// </summary>
    public static bool TakeNextRun()
    {
        if (!File.Exists(Marker) || File.ReadAllText(Marker) != Due)
            return false;
        File.WriteAllText(Marker, NotDue);
        return true;
    }

    /// <summary>The next runs play these recordings, one each. When there is none, the next run records.</summary>
    public void Choose(List<string> recordings, SimulateMode mode)
    {
        state = new GKATState { Simulate = recordings.Count > 0, Mode = mode, Chosen = recordings };
        WriteStateFile(recordings.FirstOrDefault(), isRunDue: true);
    }

    /// <summary>
    /// Ends this run: out of a replay the next one records, and a session is played back, or what was chosen. That is remembered
    /// in either case.
    /// </summary>
    public void ChangeState(List<string> chosen)
    {
        if (!GetState)
        {
            WriteRecording();
            if (chosen.Count == 0)
                chosen = [CurrentFile];
        }
        state = new GKATState { Simulate = !GetState, Mode = Mode, Chosen = chosen };
        WriteStateFile(chosen.FirstOrDefault(), isRunDue: true);
        GameLoop.Quit();
    }

    /// <summary>Ends this replay and all that would follow. What was chosen is remembered.</summary>
    public void SaveAndQuit(List<string> chosen)
    {
        state.Chosen = chosen;
        WriteStateFile(chosen.FirstOrDefault(), isRunDue: false);
        GameLoop.Quit();
    }

    /// <summary>Keeps what was recorded so far.</summary>
    public void WriteRecording()
    {
        // Last of all nothing happens, so that a replay lasts as long.
        var end = new GKATData
        {
            id = guid + 1, time = RecordingTime, msgType = MessageType.Input, inputData = new() { type = UIType.Other },
        };
        GKBase64.Instance.CreateTextFile(
            CurrentFile, JsonSerializer.Serialize(new GKATRecode { UtcStart = UtcStart, Entries = [.. msgLst, end] }), Enciphered);
    }

    /// <summary>Deletes recordings, unless one of them is being played.</summary>
    public ErrorCode DeleteFile(List<string> chosen)
    {
        if (chosen.Count == 0)
            return ErrorCode.NoSelectFile;
        if (chosen.Contains(CurrentFile))
            return ErrorCode.ContainSimulatingFile;
        try
        {
            foreach (string file in chosen)
            {
                GKFileUtil.DeleteFile(file);
                state.Chosen?.Remove(file);
            }

            // The state file refers to recordings by their indices, which have changed.
            WriteStateFile(FindNext(), isRunDue: false);
            return ErrorCode.None;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Recordings can't be deleted: {e.Message}");
            return ErrorCode.Unknow;
        }
    }

    /// <summary>Finds out what this run does.</summary>
    void CheckFile()
    {
        CurrentFile = Path.Combine(Folder, FilePrefix + Clock.Now.ToString(FileTime, CultureInfo.InvariantCulture));
        state = ReadStateFile();
        var recordings = FindRecordings();
        GetState = state.Simulate && recordings.Count > 0;
        if (!GetState)
            return;
        CurrentFile = recordings[state.Next >= 0 && state.Next < recordings.Count ? state.Next : 0];
        LoadData(CurrentFile);
    }

    void LoadData(string file)
    {
        var recording = JsonSerializer.Deserialize<GKATRecode>(GKBase64.Instance.LoadTextFile(file, Enciphered));
        if (recording?.Entries is not { Count: > 0 } entries)
            throw new JsonException("The list of what happened, \"_msgLst\", is missing");
        UtcStart = recording.UtcStart ?? ReadStart(file) ?? UtcStart;
        msgLst.AddRange(entries);
    }

    /// <summary>This recording is over: the next run plays the one that was chosen after it.</summary>
    void SimulateFinish()
    {
        simulateFinish = true;
        foreach (var left in msgLst)
            Log.Info($"The game never asked for what was recorded: {left.msgType} {left.id}");
        msgLst.Clear();
        if (Chosen.Count == 0)
            return;
        string? next = FindNext();
        WriteStateFile(next, isRunDue: next != null);
        GameLoop.Quit();
    }

    /// <summary>The recording to play after the current one. Null if there is none.</summary>
    string? FindNext()
    {
        if (state.Chosen is not { Count: > 0 } chosen)
            return null;
        int next = chosen.IndexOf(CurrentFile) + 1;
        return next < chosen.Count ? chosen[next] : Mode == SimulateMode.Loop ? chosen[0] : null;
    }

    /// <summary>Reads the start of a recording from the end of its file name. Null if the file was renamed.</summary>
    static DateTime? ReadStart(string file) => DateTime.TryParseExact(
        file[^FileTime.Length..], FileTime, CultureInfo.InvariantCulture,
        DateTimeStyles.AssumeLocal | DateTimeStyles.AdjustToUniversal, out var start) ? start : null;

    void WriteStateFile(string? next, bool isRunDue)
    {
        state.Next = next == null ? -1 : FindRecordings().IndexOf(next);
        SafeFile.Write(StateFile, JsonSerializer.SerializeToUtf8Bytes(state));
        File.WriteAllText(Marker, isRunDue ? Due : NotDue);
    }

    static GKATState ReadStateFile()
    {
        try
        {
            if (File.Exists(StateFile))
                return JsonSerializer.Deserialize<GKATState>(File.ReadAllBytes(StateFile)) ?? new GKATState();
        }
        catch (JsonException e)
        {
            Log.Error($"{StateFile} says nothing, so this run is recorded: {e.Message}");
        }
        return new GKATState();
    }
}
