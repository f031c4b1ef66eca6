namespace Game;

/// <summary>
/// The initial properties of a new unit. They are reported as changes once the unit is complete. If another unit is
/// created meanwhile, it has a buffer of its own.
/// </summary>
public sealed class PropMsgBuffer
{
    static readonly Stack<PropMsgBuffer> spare = new();

    readonly List<PropMsgNode> buffer = new(100);
    PropMsgBuffer? outer;

    /// <summary>The buffer of the unit that is being created.</summary>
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

    /// <summary>Starts an empty buffer for a new unit.</summary>
    internal static void Begin()
    {
        var batch = spare.TryPop(out var pooled) ? pooled : new PropMsgBuffer();
        batch.outer = Instance;
        Instance = batch;
    }

    /// <summary>Returns to the previous buffer.</summary>
    internal static void End()
    {
        var batch = Instance;
        Instance = batch.outer!;
        batch.outer = null;
        batch.ClearBuffer();
        spare.Push(batch);
    }
}
