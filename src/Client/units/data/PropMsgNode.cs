namespace Game;

/// <summary>A property change that hasn't been reported yet.</summary>
/// <param name="PropData">The properties that it belongs to. Null for <see cref="PropMsgType.Hero"/>.</param>
public readonly record struct PropMsgNode(PropMsgType MsgType, uint UserObjctId, ValueType ValueType, PropData? PropData);

public enum PropMsgType
{
    Int,
    String,

    /// <summary>Any change of the local player's properties.</summary>
    Hero,
}
