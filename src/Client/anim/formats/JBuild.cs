namespace Game;

/// <summary>The images of a figure's symbols, cut out of a few textures.</summary>
public sealed class JBuild : ObjectLifeCycle
{
    public readonly List<JSymbol> mBuildSymbols = [];
    public readonly List<string> mMaterialNames = [];
    public readonly List<JBuildVertex> mAlphaVerts = [];
    public string mName = "";

    /// <summary>The asset that contains the build and its textures.</summary>
    public string mFileName = "";

    /// <summary>Null until the textures are first needed.</summary>
    public JTexture? mTextures;

    public override void Reset()
    {
        SimplePool<JSymbol>.DeleteAll(mBuildSymbols);
        mMaterialNames.Clear();
        mAlphaVerts.Clear();
    }
}
