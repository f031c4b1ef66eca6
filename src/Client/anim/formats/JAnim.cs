namespace Game;

/// <summary>An animation, as seen from one or more sides.</summary>
public sealed class JAnim : SimplePoolItem
{
    public readonly List<JAnimFrame> mFrames = [];
    public string mName = "";

    /// <summary>The hash of its bank.</summary>
    public uint mRootSymbol;

    public int mFrameRate;

    /// <summary>One bit for each facing that it can be used for.</summary>
    public byte mFacingMask;

    public static JAnim Create() => new();

    public override void Reset() => SimplePool<JAnimFrame>.DeleteAll(mFrames);
}
