namespace Game;

/// <summary>The result of a request to the platform's core library.</summary>
[NotReplaceable]
public class ZephyxResult : KyrostBufferBase
{
    public ZephyxErrorCode ErrorCode;
    public string? Reason;
    public int Extend;
    public int Extend2;

    public bool IsSuccess => ErrorCode == ZephyxErrorCode.Success;

    public override string ToString() => $"{ErrorCode}, {Extend}, {Extend2}{Reason}";

    protected internal override void Serialize(KyrostBuffer buffer)
    {
        buffer.SerializeEnum(ref ErrorCode);
        buffer.Serialize(ref Reason);
        buffer.Serialize(ref Extend);
        buffer.Serialize(ref Extend2);
    }
}
