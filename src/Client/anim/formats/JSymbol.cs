namespace Game;

/// <summary>All images of a symbol.</summary>
public sealed class JSymbol : SimplePoolItem
{
    /// <summary>The images by index. An image can cover several indices, and some can be empty.</summary>
    public readonly List<JBuildFrame?> mSymbolFrames = [];

    /// <summary>The hash of its name.</summary>
    public uint mSymbolName;

    public static JSymbol Create() => new();

    public override void Reset()
    {
        for (int i = 0; i < mSymbolFrames.Count; i++)
        {
            // An image that covers several indices must only be returned once.
            if (mSymbolFrames.IndexOf(mSymbolFrames[i]) == i)
                SimplePool<JBuildFrame>.Delete(mSymbolFrames[i]);
        }
        mSymbolFrames.Clear();
    }
}
