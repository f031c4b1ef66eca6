namespace Game;

/// <summary>One change of a unit's properties that is still to be told.</summary>
/// <param name="PropData">Whose it is; none for <see cref="PropMsgType.Hero"/>.</param>
public readonly record struct PropMsgNode(PropMsgType MsgType, uint UserObjctId, ValueType ValueType, PropData? PropData);

/// <summary>What a waiting change is about.</summary>
public enum PropMsgType
{
    Int,
    String,

    /// <summary>Something about the local player.</summary>
    Hero,
}
