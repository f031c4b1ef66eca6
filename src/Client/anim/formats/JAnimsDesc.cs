namespace Game;

/// <summary>What an animation file holds, without the frames.</summary>
public sealed class JAnimsDesc : ObjectLifeCycle
{
    public readonly List<JAnimDesc> mAnims = [];

    /// <summary>Hash of the bank of its last animation.</summary>
    public uint mRootSymbol;

    public string mAnimFile = "";

    public override void Reset() => SimplePool<JAnimDesc>.DeleteAll(mAnims);
}
