namespace Game;

/// <summary>The contents of an animation file, without the frames.</summary>
public sealed class JAnimsDesc : ObjectLifeCycle
{
    public readonly List<JAnimDesc> mAnims = [];

    /// <summary>The hash of its last animation's bank.</summary>
    public uint mRootSymbol;

    public string mAnimFile = "";

    public override void Reset() => SimplePool<JAnimDesc>.DeleteAll(mAnims);
}
