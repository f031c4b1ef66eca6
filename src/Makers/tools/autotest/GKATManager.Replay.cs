using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Display;
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Game;

// Plays a recording. Events of one frame are played in one frame again: otherwise, a key would be held for a different number of
// frames, and the player would end up elsewhere.
public sealed partial class GKATManager
{
    /// <summary>In seconds. Shorter than any frame, but longer than the rounding errors of recorded times.</summary>
    const double Rounding = 0.001;

    /// <summary>
    /// How many seconds ahead to look for the recording of a load. Later entries with the same name belong to later loads.
    /// </summary>
    const double simulateInterval = 60;

    /// <summary>
    /// The keys that are held down in the recording, by which repeated events are recognized. <see cref="Keys"/> ignores held keys that a
    /// text field uses.
    /// </summary>
    readonly HashSet<int> heldKeys = [];

    bool simulateFinish;
    double loadFinishTime;

    /// <summary>Whether the recording contains the player's input. Clicks and similar events then occur again by themselves.</summary>
    bool hasInput;

    /// <summary>How far the object that is being pressed has moved from its recorded position.</summary>
    Vector2 shift;

    /// <summary>Receives the recorded input, as if it came from the window.</summary>
    public Action<RawInput>? InputHandler { get; set; }

    /// <summary>Receives recorded messages. The number is 1 for the game server and 0 for the lobby.</summary>
    public Action<MsgHead, int>? MessageHandler { get; set; }

    /// <summary>The next input or message.</summary>
    public GKATData? GetNextData()
    {
        int index = NextIndex();
        return index < 0 ? null : msgLst[index];
    }

    /// <summary>Returns the next position of the recorded pointer, if the next entry is input with a position.</summary>
    public bool GetFGUIRecordPosition(out Vector2 position)
    {
        var input = GetNextInput() is { FGUIDataType: InputEventData } next ? next.inputEvent : null;
        position = new Vector2(input?.x ?? 0, input?.y ?? 0);
        return input != null;
    }

    /// <summary>The object that the next entry changes. Null if it is a message, or if there is no such object.</summary>
    public EventDispatcher? GetFGUIRecordDisplayObject() => GetNextInput() is not { } next ? null
        : next.objType == UIPath.StageTarget ? Stage.Instance : UIPath.Find(next)?.DisplayObject;

    /// <summary>The index of the next message from a server, or -1.</summary>
    public int IsContainNetData() => msgLst.FindIndex(entry => entry.msgType == MessageType.Net);

    UIMsgData? GetNextInput() => GetState && GetNextData() is { msgType: MessageType.Input } next ? next.inputData : null;

    void PlayDue()
    {
        while (tempLoadList.Count == 0 && NextIndex() is >= 0 and var index && msgLst[index] is var next
            && next.time < RecordingTime + Rounding)
        {
            msgLst.RemoveAt(index);
            if (next.msgType == MessageType.Net)
                NetExecute(next.netData);
            else if (next.inputData.type == UIType.Window)
                FGUIExecute(next.inputData);
            else if (next.inputData.type == UIType.Scene)
                RaiseSceneEvent(next.inputData);
        }
        if (GetNextData() == null)
            SimulateFinish();
    }

    void NetExecute(NetMsgData recorded)
    {
        var message = MsgHead.Parser.ParseFrom(CollectionsMarshal.AsSpan(recorded.content));
        MessageHandler?.Invoke(message, recorded.socketType);
        CountRooms(message.Id);
    }

    void FGUIExecute(UIMsgData entry)
    {
        var input = entry.inputEvent;
        if (entry.FGUIStrType == UIEvent.TouchBegin)
            shift = FindShift(entry);
        var (x, y) = (input.x + shift.X, input.y + shift.Y);

        // The window has other numbers for the buttons than the UI.
        int button = input.button switch { 1 => 3, 2 => 2, _ => 1 };
        RawInput? raw = entry.FGUIStrType switch
        {
            UIEvent.TouchMove => new(InputKind.PointerMove, x, y),
            UIEvent.TouchBegin => new(InputKind.PointerDown, x, y, button, input.clickCount),
            UIEvent.TouchEnd => new(InputKind.PointerUp, x, y, button, input.clickCount),
            UIEvent.MouseWheel => new(InputKind.Wheel, Y: -input.mouseWheelDelta),
            UIEvent.KeyDown => new(InputKind.KeyDown, Code: input.keyCode, Clicks: heldKeys.Add(input.keyCode) ? 0 : 1),
            UIEvent.KeyUp => new(InputKind.KeyUp, Code: input.keyCode),
            UIEvent.StageResized => new(InputKind.Resize, input.x, input.y),
            UIEvent.Typed => new(InputKind.Text, Text: entry.str),
            _ => null,
        };
        if (entry.FGUIStrType == UIEvent.TouchEnd)
            shift = Vector2.Zero;
        if (entry.FGUIStrType == UIEvent.KeyUp)
            heldKeys.Remove(input.keyCode);
        if (raw is { } rawInput)
            InputHandler?.Invoke(rawInput);
        else if (!hasInput)
            RaiseEvent(entry);
    }

    /// <summary>Raises an event such as a click, without the input that usually causes it.</summary>
    static void RaiseEvent(UIMsgData entry)
    {
        EventDispatcher? target = entry.objType == UIPath.StageTarget ? Stage.Instance : UIPath.Find(entry);
        var input = entry.inputEvent;
        object? data = entry.FGUIDataType switch
        {
            InputEventData => new Engine.Ui.InputEvent
            {
                X = input.x, Y = input.y, TouchId = input.touchId, Button = input.button, ClickCount = input.clickCount,
                Key = (Key)input.keyCode, Modifiers = (Modifiers)input.modifiers, Wheel = input.mouseWheelDelta,
            },
            TextData => entry.str,
            NumberData => entry.intData,
            _ => null,
        };
        if (entry.FGUISource == (int)EventRoute.Direct)
            target?.Dispatch(entry.FGUIStrType, data);
        else
            target?.Bubble(entry.FGUIStrType, data);
    }

    /// <summary>Raises a pointer event of a widget on a scene object.</summary>
    static void RaiseSceneEvent(UIMsgData entry)
    {
        string? type = entry.eventType switch
        {
            0 => UIEvent.RollOver,
            1 => UIEvent.RollOut,
            2 => UIEvent.TouchBegin,
            3 => UIEvent.TouchEnd,
            4 => UIEvent.Click,
            5 => UIEvent.TouchMove,
            13 => UIEvent.DragStart,
            14 => UIEvent.DragEnd,
            _ => null,
        };
        var target = World.Objects.FirstOrDefault(candidate => GK.Fullname(candidate) == entry.objPath);
        if (type == null || target?.Get<Area>() is not { } area)
            return;
        var pointer = entry.pointerEventData;
        area.Raise(type, new Engine.Ui.InputEvent
        {
            // Unlike in the UI, the y axis points up.
            X = pointer.position.x, Y = Screen.Height - pointer.position.y, Button = pointer.button, ClickCount = pointer.clickCount,
        });
    }

    /// <summary>Finds an object that has moved since the recording, and returns the distance.</summary>
    static Vector2 FindShift(UIMsgData entry)
    {
        var recorded = new Vector2(entry.inputEvent.x, entry.inputEvent.y);
        return UIPath.Find(entry) is { } target && UIPath.Owner(Stage.Instance.HitTest(recorded)) != target
            ? target.LocalToGlobal(target.Size / 2) - recorded
            : Vector2.Zero;
    }

    /// <summary>Returns 0 if no such number was recorded.</summary>
    RandomMsgData TakeRandom(ATRandomType type)
    {
        int index = msgLst.FindIndex(entry => entry.msgType == MessageType.Random && entry.randomData.type == type);
        if (index < 0)
            return new();
        var drawn = msgLst[index].randomData;
        msgLst.RemoveAt(index);
        return drawn;
    }

    /// <summary>Pauses the replay while something loads that also took time in the recording.</summary>
    void PauseForLoad(LoadType type, string name)
    {
        double end = RecordingTime + simulateInterval;
        int index = msgLst.FindIndex(entry => entry.msgType == MessageType.Load && entry.time <= end
            && entry.loadData.loadType == type && entry.loadData.assetName == name);
        if (index < 0)
            return;
        var load = msgLst[index].loadData;
        msgLst.RemoveAt(index);
        tempLoadList.Add(load);
        loadFinishTime = Math.Max(loadFinishTime, realtimeSinceStartup + load.loadTime);
    }

    /// <summary>Delays all further entries if loading took longer than in the recording.</summary>
    void ContinueAfterLoad()
    {
        double late = realtimeSinceStartup - loadFinishTime;
        if (tempLoadList.Count > 0 || late <= 0)
            return;
        foreach (var entry in msgLst)
            entry.time += late;
    }

    int NextIndex() => msgLst.FindIndex(entry => entry.msgType is MessageType.Input or MessageType.Net);
}
