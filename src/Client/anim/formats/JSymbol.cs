namespace Game;

/// <summary>All pictures of one symbol.</summary>
public sealed class JSymbol : SimplePoolItem
{
    /// <summary>By number. One picture may fill several places, others stay empty.</summary>
    public readonly List<JBuildFrame?> mSymbolFrames = [];

    /// <summary>Hash of its name.</summary>
    public uint mSymbolName;

    public static JSymbol Create() => new();

    public override void Reset()
    {
        for (int i = 0; i < mSymbolFrames.Count; i++)
        {
            // One that fills several places goes back once.
            if (mSymbolFrames.IndexOf(mSymbolFrames[i]) == i)
                SimplePool<JBuildFrame>.Delete(mSymbolFrames[i]);
        }
        mSymbolFrames.Clear();
    }
}
