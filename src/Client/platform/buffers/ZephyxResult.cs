namespace Game;

/// <summary>How something that the platform's core library was asked for has gone.</summary>
[NotReplaceable]
public class ZephyxResult : KyrostBufferBase
{
    public ZephyxErrorCode ErrorCode;
    public string? Reason;
    public int Extend;
    public int Extend2;

    public bool IsSuccess => ErrorCode == ZephyxErrorCode.Success;

    public override string ToString() => $"{ErrorCode}, {Extend}, {Extend2}{Reason}";

    protected internal override void Carry(KyrostBuffer buffer)
    {
        buffer.CarryEnum(ref ErrorCode);
        buffer.Carry(ref Reason);
        buffer.Carry(ref Extend);
        buffer.Carry(ref Extend2);
    }
}
