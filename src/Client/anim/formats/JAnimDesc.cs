namespace Game;

/// <summary>A short description of an animation, without its frames.</summary>
public sealed class JAnimDesc : SimplePoolItem
{
    public string mName = "";
    public byte mFacingMask;

    /// <summary>A number from the file's header, the same for all its animations.</summary>
    public uint mNumFrames;

    /// <summary>The hash of its bank.</summary>
    public uint mBank;

    /// <summary>The asset that contains the animation.</summary>
    public string mAnimFile = "";

    public static JAnimDesc Create() => new();
}
