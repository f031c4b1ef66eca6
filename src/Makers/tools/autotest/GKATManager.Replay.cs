using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Display;
using Engine.Ui;
using RawInput = Engine.Display.InputEvent;

namespace Game;

// Plays a recording back. What happened in one frame happens in one frame again: a key that was held for so many frames
// must lead as far.
public sealed partial class GKATManager
{
    /// <summary>Less than any frame, and more than what is lost when times are added and written.</summary>
    const double Rounding = 0.001;

    /// <summary>In seconds. What the recording loads later than that is loaded another time, whatever it is called.</summary>
    const double simulateInterval = 60;

    bool simulateFinish;
    double loadFinishTime;

    /// <summary>How far what is held lies from where it lay in the recording.</summary>
    Vector2 moved;

    /// <summary>Gets what the player did, as if it came from the window: then keys are held, too.</summary>
    public Action<RawInput>? Player { get; set; }

    /// <summary>Gets what the servers said, and from which it came: 1 is the game server, 0 the lobby.</summary>
    public Action<MsgHead, int>? Servers { get; set; }

    /// <summary>What comes next from the player or a server.</summary>
    public GKATData? GetNextData()
    {
        int index = NextIndex();
        return index < 0 ? null : msgLst[index];
    }

    /// <summary>Returns the next position of the recorded pointer, if the next entry is input with a position.</summary>
    public bool GetFGUIRecordPosition(out Vector2 position)
    {
        var input = GetNextInput() is { FGUIDataType: 1 } next ? next.inputEvent : null;
        position = new Vector2(input?.x ?? 0, input?.y ?? 0);
        return input != null;
    }

    /// <summary>The object that the next entry changes. Null if it is a message, or if there is no such object.</summary>
    public EventDispatcher? GetFGUIRecordDisplayObject() => GetNextInput() is not { } next ? null
        : next.objType == UIPath.TheStage ? Stage.Instance : UIPath.Find(next)?.DisplayObject;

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
        }
        if (GetNextData() == null)
            SimulateFinish();
    }

    void NetExecute(NetMsgData recorded)
    {
        var message = MsgHead.Parser.ParseFrom(CollectionsMarshal.AsSpan(recorded.content));
        Servers?.Invoke(message, recorded.socketType);
        CountRooms(message.Id);
    }

    void FGUIExecute(UIMsgData entry)
    {
        var input = entry.inputEvent;
        if (entry.FGUIStrType == UIEvent.TouchBegin)
            moved = FindShift(entry);
        var (x, y) = (input.x + moved.X, input.y + moved.Y);
        int button = input.button switch { 1 => 3, 2 => 2, _ => 1 };
        RawInput? raw = entry.FGUIStrType switch
        {
            UIEvent.TouchMove => new(InputKind.PointerMove, x, y),
            UIEvent.TouchBegin => new(InputKind.PointerDown, x, y, button, input.clickCount),
            UIEvent.TouchEnd => new(InputKind.PointerUp, x, y, button, input.clickCount),
            UIEvent.MouseWheel => new(InputKind.Wheel, Y: -input.mouseWheelDelta),
            UIEvent.KeyDown => new(InputKind.KeyDown, Code: input.keyCode, Clicks: Keys.IsHeld((Key)input.keyCode) ? 1 : 0),
            UIEvent.KeyUp => new(InputKind.KeyUp, Code: input.keyCode),
            UIEvent.StageResized => new(InputKind.Resize, input.x, input.y),
            UIEvent.Typed => new(InputKind.Text, Text: entry.str),
            _ => null,
        };
        if (entry.FGUIStrType == UIEvent.TouchEnd)
            moved = Vector2.Zero;
        if (raw is { } known)
            Player?.Invoke(known);
    }

    /// <summary>Windows change: what the player pressed is pressed where it is now.</summary>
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

    /// <summary>Nothing is played while something loads that took its time in the recording as well.</summary>
    void HoldForLoad(LoadType type, string name)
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

    /// <summary>What took longer than in the recording moves the rest.</summary>
    void GoOnAfterLoad()
    {
        double late = realtimeSinceStartup - loadFinishTime;
        if (tempLoadList.Count > 0 || late <= 0)
            return;
        foreach (var entry in msgLst)
            entry.time += late;
    }

    int NextIndex() => msgLst.FindIndex(entry => entry.msgType is MessageType.Input or MessageType.Net);
}
