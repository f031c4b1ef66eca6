using System.Text.Json;
using Engine;

namespace Game;

// The folder of recordings, and which of them is played next. A run of the client plays one; whoever starts it starts the
// next run as long as one is due.
public sealed partial class GKATManager
{
    const string Due = "1";
    const string NotDue = "0";

    GKATState state = new();

    /// <summary>What is being played, or where this run's recording belongs.</summary>
    public string CurrentFile { get; private set; } = "";

    public static string Folder => Path.Combine(Folders.Persistent, "AutoTestDir");

    static string StateFile => Path.Combine(Folder, "State");

    static string Marker => Path.Combine(Folder, "FindPos.txt");

    /// <summary>All recordings there are, the newest first.</summary>
    public static List<string> FindRecordings() => !Directory.Exists(Folder) ? [] :
        [.. Directory.EnumerateFiles(Folder, "AutoTest*", SearchOption.AllDirectories).OrderDescending(StringComparer.Ordinal)];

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

    /// <summary>The next runs play these recordings, one each.</summary>
    public void Choose(List<string> recordings, SimulateMode mode)
    {
        state = new GKATState { Simulate = true, Mode = mode, Chosen = recordings };
        WriteStateFile(recordings[0]);
    }

    /// <summary>Keeps what was recorded so far.</summary>
    public void WriteRecording(string file)
    {
        // Last of all nothing happens, so that a replay lasts as long.
        PushMsg(new GKATData { msgType = MessageType.Input, inputData = new() { type = UIType.Other } });
        SafeFile.Write(file, JsonSerializer.SerializeToUtf8Bytes(new GKATRecode { UtcStart = UtcStart, Entries = _msgLst }));
    }

    /// <summary>Finds out what this run does.</summary>
    void CheckFile()
    {
        CurrentFile = Path.Combine(Folder, $"AutoTest{Clock.Now:yyyy-MM-dd-HH-mm-ss}");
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
        var recording = JsonSerializer.Deserialize<GKATRecode>(File.ReadAllBytes(file)) ?? throw new JsonException("It is empty");
        UtcStart = recording.UtcStart;
        _msgLst.AddRange(recording.Entries);
    }

    /// <summary>This recording is over: the next run plays the one that was chosen after it.</summary>
    void SimulateFinish()
    {
        _simulateFinish = true;
        if (state.Chosen is not { Count: > 0 } chosen)
            return;
        int next = chosen.IndexOf(CurrentFile) + 1;
        WriteStateFile(next < chosen.Count ? chosen[next] : state.Mode == SimulateMode.Loop ? chosen[0] : null);
        GameLoop.Quit();
    }

    void WriteStateFile(string? next)
    {
        state.Next = next == null ? -1 : FindRecordings().IndexOf(next);
        SafeFile.Write(StateFile, JsonSerializer.SerializeToUtf8Bytes(state));
        File.WriteAllText(Marker, next == null ? NotDue : Due);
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
