namespace Game;

/// <summary>The pictures of symbols that animations place, cut out of a few textures.</summary>
public sealed class JBuild : ObjectLifeCycle
{
    public readonly List<JSymbol> mBuildSymbols = [];
    public readonly List<string> mMaterialNames = [];
    public readonly List<JBuildVertex> mAlphaVerts = [];
    public string mName = "";

    /// <summary>The asset that it was loaded from, by which its textures are found.</summary>
    public string mFileName = "";

    /// <summary>None before the first request for them.</summary>
    public JTexture? mTextures;

    public override void Reset()
    {
        SimplePool<JSymbol>.DeleteAll(mBuildSymbols);
        mMaterialNames.Clear();
        mAlphaVerts.Clear();
    }
}
