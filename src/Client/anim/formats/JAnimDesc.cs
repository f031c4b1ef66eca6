namespace Game;

/// <summary>What is known of an animation whose file wasn't read whole.</summary>
public sealed class JAnimDesc : SimplePoolItem
{
    public string mName = "";
    public byte mFacingMask;

    /// <summary>A number from the file's head, the same for all its animations.</summary>
    public uint mNumFrames;

    /// <summary>Hash of the bank that it belongs to.</summary>
    public uint mBank;

    /// <summary>The asset that it lies in.</summary>
    public string mAnimFile = "";

    public static JAnimDesc Create() => new();
}
