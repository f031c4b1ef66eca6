using System.Numerics;
using Engine;
using Engine.Display;
using Engine.Ui;
using Google.Protobuf;
using Tovrin;

namespace Game;

/// <summary>
/// Records what comes to the game from outside (the player, the servers, chance, how long loading takes), and plays it back
/// without a player.
/// </summary>
/// <remarks>
/// Of what happens in windows only what the player did is recorded: clicks, rolling and focus follow from it by themselves.
/// </remarks>
public sealed partial class GKATManager : GKSingleton<GKATManager>
{
    /// <summary>In a recording so much time passes for each room that is entered, besides what really does.</summary>
    const float NetDelayTime = 2;

    static readonly HashSet<string> playersDoing =
    [
        UIEvent.TouchBegin, UIEvent.TouchMove, UIEvent.TouchEnd, UIEvent.MouseWheel,
        UIEvent.KeyDown, UIEvent.KeyUp, UIEvent.Typed,
    ];

    readonly List<GKATData> msgLst = [];
    readonly List<LoadMsgData> tempLoadList = [];

    /// <summary>Keys of a password that are still held.</summary>
    readonly HashSet<Key> secretKeys = [];

    Vector2 size;
    long guid;
    int curDelayIndex;

    /// <summary>Playing back rather than recording.</summary>
    public bool GetState { get; private set; }

    /// <summary>What the clock showed when the recording began: hour and weather depend on it.</summary>
    public DateTime UtcStart { get; private set; }

    /// <summary>The time of the last <see cref="Update"/>, in seconds since the start.</summary>
    public double realtimeSinceStartup { get; private set; }

    double RecordingTime => realtimeSinceStartup + NetDelayTime * curDelayIndex;

    /// <summary>Begins to record, or to play what the folder of recordings says is next. The game must not have started.</summary>
    /// <exception cref="System.Text.Json.JsonException">What is next is no recording.</exception>
    public void Init()
    {
        msgLst.Clear();
        tempLoadList.Clear();
        secretKeys.Clear();
        size = Vector2.Zero;
        (guid, curDelayIndex, loadFinishTime, realtimeSinceStartup, simulateFinish) = (0, 0, 0, 0, false);
        UtcStart = Clock.UtcNow;
        CheckFile();
        EventDispatcher.Recorder = GetState ? null : OnFGUIListenerDelegate;
        Dice.Seed(GetRandomRange(0, int.MaxValue));
    }

    /// <summary>Once a frame.</summary>
    public void Update()
    {
        realtimeSinceStartup = Clock.RealTime;
        if (!GetState)
            WatchSize();
        else if (!simulateFinish)
            PlayDue();
    }

    /// <summary>Something happened to an object of the game's windows.</summary>
    public void OnFGUIListenerDelegate(EventDispatcher target, string type, object? data, EventRoute source)
    {
        if (GetState || !playersDoing.Contains(type) || IsSecret(target, type, data))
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
            // A password of as many letters does as well: a replay makes accounts of its own.
            (entry.FGUIDataType, entry.str) = (2, target is GTextInput { Password: true } ? new string('*', text.Length) : text);
        }
        PushMsg(new GKATData { msgType = MessageType.Input, inputData = entry });
    }

    /// <summary>A server has said something.</summary>
    /// <param name="socketType">1 for the game server, 0 for the lobby.</param>
    public void OnNetDelegate(ProtocolStruct frame, int socketType)
    {
        if (GetState)
            return;
        var message = new NetMsgData { content = [.. frame.head.ToByteArray()], socketType = socketType };
        PushMsg(new GKATData { msgType = MessageType.Net, netData = message });
        CountRooms(frame.protoId);
    }

    /// <param name="max">Never reached.</param>
    public int GetRandomRange(int min, int max) => GetRandom(ATRandomType.INT, () => new() { iNum = Dice.Range(min, max) }).iNum;

    public float GetRandomRange(float min, float max) =>
        GetRandom(ATRandomType.FLOAT, () => new() { type = ATRandomType.FLOAT, fNum = Dice.Range(min, max) }).fNum;

    /// <summary>Something begins to load.</summary>
    public void OnLoadDelegate(LoadType type, string name)
    {
        if (GetState)
            HoldForLoad(type, name);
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
            GoOnAfterLoad();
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

    /// <summary>All places in the window depend on its size.</summary>
    void WatchSize()
    {
        var now = new Vector2(Screen.Width, Screen.Height);
        if (size == now)
            return;
        size = now;
        var entry = new UIMsgData { type = UIType.Window, FGUIStrType = UIEvent.StageResized, objType = UIPath.TheStage };
        (entry.inputEvent.x, entry.inputEvent.y) = (now.X, now.Y);
        PushMsg(new GKATData { msgType = MessageType.Input, inputData = entry });
    }

    void PushMsg(GKATData entry)
    {
        entry.id = ++guid;
        entry.time = RecordingTime;
        msgLst.Add(entry);
    }

    void CountRooms(uint message)
    {
        if (message == (uint)ServerMessageID.ServerEnterRoomRsp)
            curDelayIndex++;
    }

    /// <summary>
    /// Keys say what somebody writes, and shift says it in part. Such a key is let go when the field may have lost the focus.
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

    /// <summary>The stage keeps one event for all: the latest key and letter still stand in that of a pointer.</summary>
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
