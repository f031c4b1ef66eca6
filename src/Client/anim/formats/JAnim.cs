namespace Game;

/// <summary>One animation as seen from one side.</summary>
public sealed class JAnim : SimplePoolItem
{
    public readonly List<JAnimFrame> mFrames = [];
    public string mName = "";

    /// <summary>Hash of the bank that it belongs to.</summary>
    public uint mRootSymbol;

    public int mFrameRate;

    /// <summary>One bit for each facing that it serves.</summary>
    public byte mFacingMask;

    public static JAnim Create() => new();

    public override void Reset() => SimplePool<JAnimFrame>.DeleteAll(mFrames);
}
