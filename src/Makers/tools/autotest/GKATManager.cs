using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Ui;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>
/// Records everything that reaches the game from outside: the player's input, messages from servers, random numbers and loading
/// times. It can then play a session without a player or server.
/// </summary>
/// <remarks>
/// Events that follow from input, such as clicks and focus changes, aren't recorded. They occur again in a replay.
/// </remarks>
public sealed partial class GKATManager : GKSingleton<GKATManager>
{
    /// <summary>Each time that the player enters a room, all events recorded after that are delayed by this many seconds.</summary>
    const float NetDelayTime = 2;

    // Values of UIMsgData.FGUIDataType.
    const int InputEventData = 1;
    const int TextData = 2;
    const int NumberData = 3;

    static readonly HashSet<string> recordedEvents =
    [
        UIEvent.TouchBegin, UIEvent.TouchMove, UIEvent.TouchEnd, UIEvent.MouseWheel,
        UIEvent.KeyDown, UIEvent.KeyUp, UIEvent.Typed,
    ];

    readonly List<GKATData> msgLst = [];
    readonly List<LoadMsgData> tempLoadList = [];

    /// <summary>Keys that were pressed in a password field and not released yet.</summary>
    readonly HashSet<Key> secretKeys = [];

    Vector2 recordedSize;
    long guid;

    /// <summary>How often the player has entered a room.</summary>
    int curDelayIndex;

    /// <summary>Whether this run is a replay. Otherwise, it is recorded.</summary>
    public bool GetState { get; private set; }

    /// <summary>The time at which the recording started. The time of day and the weather depend on it.</summary>
    public DateTime UtcStart { get; private set; }

    /// <summary>The time of the last <see cref="Update"/>, in seconds since the start.</summary>
    public double realtimeSinceStartup { get; private set; }

    double RecordingTime => realtimeSinceStartup + NetDelayTime * curDelayIndex;

    /// <summary>Starts the recording or replay. Must be called before the game starts.</summary>
    /// <exception cref="System.Text.Json.JsonException">The recording to play is damaged.</exception>
    public void Init()
    {
        msgLst.Clear();
        tempLoadList.Clear();
        secretKeys.Clear();
        recordedSize = Vector2.Zero;
        (guid, curDelayIndex, loadFinishTime, realtimeSinceStartup, simulateFinish) = (0, 0, 0, 0, false);
        UtcStart = Clock.UtcNow;
        CheckFile();
        EventDispatcher.Recorder = GetState ? null : OnFGUIListenerDelegate;
        Dice.Seed(GetRandomRange(0, int.MaxValue));
    }

    /// <summary>Called each frame.</summary>
    public void Update()
    {
        realtimeSinceStartup = Clock.RealTime;
        if (!GetState)
            WatchSize();
        else if (!simulateFinish)
            PlayDue();
    }

    /// <summary>Records an event in the UI.</summary>
    public void OnFGUIListenerDelegate(EventDispatcher target, string type, object? data, EventRoute source)
    {
        if (GetState || !recordedEvents.Contains(type) || IsSecret(target, type, data))
            return;
        var entry = new UIMsgData { type = UIType.Window, FGUIStrType = type, FGUISource = (int)source };
        if (!UIPath.Write(target, entry))
            return;
        if (data is Engine.Ui.InputEvent input)
        {
            entry.inputEvent = Copy(input, type);
        }
        else if (data is string text)
        {
            // Replays create accounts of their own, so any password of the same length will do.
            (entry.FGUIDataType, entry.str) = (TextData, target is GTextInput { Password: true } ? new string('*', text.Length) : text);
        }
        PushMsg(new GKATData { msgType = MessageType.Input, inputData = entry });
    }

    /// <summary>Records a message from a server.</summary>
    /// <param name="socketType">1 for the game server, 0 for the lobby.</param>
    public void OnNetDelegate(ProtocolStruct frame, int socketType)
    {
        if (GetState)
            return;
        var message = new NetMsgData { content = [.. frame.head.ToByteArray()], socketType = socketType };
        PushMsg(new GKATData { msgType = MessageType.Net, netData = message });
        CountRooms(frame.protoId);
    }

    /// <param name="max">Exclusive.</param>
    public int GetRandomRange(int min, int max) => GetRandom(ATRandomType.INT, () => new() { iNum = Dice.Range(min, max) }).iNum;

    public float GetRandomRange(float min, float max) =>
        GetRandom(ATRandomType.FLOAT, () => new() { type = ATRandomType.FLOAT, fNum = Dice.Range(min, max) }).fNum;

    /// <summary>Called when something starts to load.</summary>
    public void OnLoadDelegate(LoadType type, string name)
    {
        if (GetState)
            PauseForLoad(type, name);
        else
            tempLoadList.Add(new LoadMsgData { loadType = type, assetName = name, loadTime = (float)realtimeSinceStartup });
    }

    public void OnLoadDelegateFinishCallback(LoadType type, string name)
    {
        int index = tempLoadList.FindIndex(load => load.loadType == type && load.assetName == name);
        if (index < 0)
            return;
        var load = tempLoadList[index];
        tempLoadList.RemoveAt(index);
        if (GetState)
        {
            ContinueAfterLoad();
        }
        else
        {
            load.loadTime = (float)realtimeSinceStartup - load.loadTime;
            PushMsg(new GKATData { msgType = MessageType.Load, loadData = load });
        }
    }

    /// <summary>Draws and records a random number, or returns the recorded one.</summary>
    RandomMsgData GetRandom(ATRandomType type, Func<RandomMsgData> draw)
    {
        if (GetState)
            return TakeRandom(type);
        var drawn = draw();
        PushMsg(new GKATData { msgType = MessageType.Random, randomData = drawn });
        return drawn;
    }

    /// <summary>Records changes of the window's size, because all recorded positions depend on it.</summary>
    void WatchSize()
    {
        var now = new Vector2(Screen.Width, Screen.Height);
        if (recordedSize == now)
            return;
        recordedSize = now;
        var entry = new UIMsgData { type = UIType.Window, FGUIStrType = UIEvent.StageResized, objType = UIPath.StageTarget };
        (entry.inputEvent.x, entry.inputEvent.y) = (now.X, now.Y);
        PushMsg(new GKATData { msgType = MessageType.Input, inputData = entry });
    }

    void PushMsg(GKATData entry)
    {
        entry.id = ++guid;
        entry.time = RecordingTime;
        msgLst.Add(entry);
    }

    void CountRooms(uint messageId)
    {
        if (messageId == (uint)ServerMessageID.ServerEnterRoomRsp)
            curDelayIndex++;
    }

    /// <summary>
    /// Whether a key reveals a part of a password. Its release is secret too, even if the field has lost the focus in the
    /// meantime.
    /// </summary>
    bool IsSecret(EventDispatcher target, string type, object? data)
    {
        if (data is not Engine.Ui.InputEvent input || type is not (UIEvent.KeyDown or UIEvent.KeyUp))
            return false;
        if (type == UIEvent.KeyUp)
            return secretKeys.Remove(input.Key);
        bool writes = !input.Control
            && input.Key is not (Key.Enter or Key.Escape or Key.Backspace or Key.Tab or (>= Key.Home and <= Key.Up));
        if (writes && target is GTextInput { Password: true })
            secretKeys.Add(input.Key);
        return secretKeys.Contains(input.Key);
    }

    /// <summary>
    /// Copies only the fields that belong to the event. The stage reuses its input event, so the others contain older input.
    /// </summary>
    static MyInputEvent Copy(Engine.Ui.InputEvent input, string type)
    {
        var copy = new MyInputEvent { x = input.X, y = input.Y };
        if (type is UIEvent.KeyDown or UIEvent.KeyUp)
            (copy.keyCode, copy.modifiers) = ((int)input.Key, (int)input.Modifiers);
        else if (type == UIEvent.MouseWheel)
            copy.mouseWheelDelta = input.Wheel;
        else
            (copy.touchId, copy.button, copy.clickCount) = (input.TouchId, input.Button, input.ClickCount);
        return copy;
    }
}
