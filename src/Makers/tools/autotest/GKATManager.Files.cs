using System.Globalization;
using System.Text.Json;
using Engine;

namespace Game;

// The folder of recordings, and the file that says which of them is played next. Each run of the client plays one recording.
public sealed partial class GKATManager
{
    const string Due = "1";
    const string NotDue = "0";
    const string FilePrefix = "AutoTest";
    const string FileTime = "yyyy-MM-dd-HH-mm-ss";

    GKATState state = new();

    /// <summary>The file that is being played. While recording, the file that will be written.</summary>
    public string CurrentFile { get; private set; } = "";

    /// <summary>Whether the chosen recordings are repeated.</summary>
    public SimulateMode Mode { get => state.Mode; set => state.Mode = value; }

    /// <summary>The recordings that are played one after the other.</summary>
    public IReadOnlyList<string> Chosen => state.Chosen ?? [];

    /// <summary>Whether recordings are written and read encrypted.</summary>
    public bool Enciphered { get; set; }

    public static string Folder => Path.Combine(Folders.Persistent, "AutoTestDir");

    static string StateFile => Path.Combine(Folder, "State");

    /// <summary>The file that says whether another run is due.</summary>
    static string Marker => Path.Combine(Folder, "FindPos.txt");

    /// <summary>Returns all recordings, with the newest first.</summary>
    public static List<string> FindRecordings() => !Directory.Exists(Folder) ? [] :
        [.. Directory.EnumerateFiles(Folder, FilePrefix + "*", SearchOption.AllDirectories).OrderDescending(StringComparer.Ordinal)];

    /// <summary>
    /// Checks whether another run is due, and resets the marker. Only a replay that reaches its end sets it again, so closing the
    /// game ends the whole series.
    /// </summary>
    public static bool TakeNextRun()
    {
        if (!File.Exists(Marker) || File.ReadAllText(Marker) != Due)
            return false;
        File.WriteAllText(Marker, NotDue);
        return true;
    }

    /// <summary>Chooses the recordings for the next runs.</summary>
    public void Choose(List<string> recordings, SimulateMode mode)
    {
        state = new GKATState { Simulate = true, Mode = mode, Chosen = recordings };
        WriteStateFile(recordings.FirstOrDefault(), isRunDue: true);
    }

    /// <summary>Records the next run. What testers have chosen stays chosen.</summary>
    public void RecordNextRun()
    {
        state = ReadStateFile();
        state.Simulate = false;
        WriteStateFile(Chosen.FirstOrDefault(), isRunDue: true);
    }

    /// <summary>
    /// Switches from recording to replay or back, and quits. After a recording, the next run plays the chosen recordings. If
    /// none are chosen, it plays the new recording, and the game stays open at its end.
    /// </summary>
    public void ChangeState(List<string> chosen)
    {
        string? next = chosen.FirstOrDefault();
        if (!GetState)
        {
            WriteRecording();
            next ??= CurrentFile;
        }
        state = new GKATState { Simulate = !GetState, Mode = Mode, Chosen = chosen };
        WriteStateFile(next, isRunDue: true);
        GameLoop.Quit();
    }

    /// <summary>Saves which recordings are chosen, cancels the remaining replays, and quits.</summary>
    public void SaveAndQuit(List<string> chosen)
    {
        state.Chosen = chosen;
        WriteStateFile(chosen.FirstOrDefault(), isRunDue: false);
        GameLoop.Quit();
    }

    /// <summary>Writes the current recording to its file.</summary>
    public void WriteRecording()
    {
        // The last entry does nothing. It makes the replay as long as the recording.
        var end = new GKATData
        {
            id = guid + 1, time = RecordingTime, msgType = MessageType.Input, inputData = new() { type = UIType.Other },
        };
        GKBase64.Instance.CreateTextFile(
            CurrentFile, JsonSerializer.Serialize(new GKATRecode { UtcStart = UtcStart, Entries = [.. msgLst, end] }), Enciphered);
    }

    /// <summary>Deletes recordings. If one of them is being played, none are deleted.</summary>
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
            string? next = FindNext();
            WriteStateFile(next, isRunDue: next != null);
            return ErrorCode.None;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Recordings can't be deleted: {e.Message}");
            return ErrorCode.Unknow;
        }
    }

    /// <summary>Decides whether this run is recorded, or which recording it plays.</summary>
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
            throw new JsonException("The list of events, \"_msgLst\", is missing");
        UtcStart = recording.UtcStart ?? ReadStart(file) ?? UtcStart;
        hasInput = entries.Exists(static entry => recordedEvents.Contains(entry.inputData.FGUIStrType));
        msgLst.AddRange(entries);
    }

    /// <summary>Ends the replay, and chooses the next recording.</summary>
    void SimulateFinish()
    {
        simulateFinish = true;
        heldKeys.Clear();
        foreach (var unused in msgLst)
            Log.Info($"This entry was recorded, but not needed: {unused.msgType} {unused.id}");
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
            Log.Error($"{StateFile} is damaged, so this run is recorded: {e.Message}");
        }
        return new GKATState();
    }
}
