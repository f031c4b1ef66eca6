namespace Game;

/// <summary>
/// The first properties of a unit that is being made: they are told as changes once it is complete. A unit that is made
/// on the way gets a batch of its own.
/// </summary>
public sealed class PropMsgBuffer
{
    static readonly Stack<PropMsgBuffer> spare = new();

    readonly List<PropMsgNode> buffer = new(100);
    PropMsgBuffer? outer;

    /// <summary>The batch of the unit that is being made now.</summary>
    public static PropMsgBuffer Instance { get; private set; } = new();

    public void BufferPropMsg(PropMsgNode node) => buffer.Add(node);

    public void ClearBuffer() => buffer.Clear();

    public void DispatchUnitPropMsg()
    {
        foreach (var node in buffer)
        {
            if (node.PropData != null)
                node.PropData.CurUsedValueType = node.ValueType;
            if (node.MsgType == PropMsgType.Hero)
                GameEvents.HeroPropChanged.Raise();
            else
                GameApp.Instance.DispatchOnePropChangeEvent(node.UserObjctId, node.ValueType, node.PropData);
        }
    }

    /// <summary>Lays an empty batch over the current one.</summary>
    internal static void Begin()
    {
        var batch = spare.TryPop(out var held) ? held : new PropMsgBuffer();
        batch.outer = Instance;
        Instance = batch;
    }

    /// <summary>Goes back to the batch before.</summary>
    internal static void End()
    {
        var batch = Instance;
        Instance = batch.outer!;
        batch.outer = null;
        batch.ClearBuffer();
        spare.Push(batch);
    }
}
