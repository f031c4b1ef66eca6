using Engine.Graphics;

namespace Game;

public sealed partial class JAnimRender
{
    // What callers name, and below it the same by hash, as the frames are drawn with it.
    readonly List<JSymbolsOveride> mSymbolsOveridesList = [];
    readonly List<string> mOverriderBuildName = [];
    readonly HashSet<string> mSymbolsHides = [];
    readonly HashSet<string> mHideLayers = [];
    readonly Dictionary<string, Color> mOverSymbolsColors = [];

    internal readonly Dictionary<uint, List<JSymbolsOveride>> mSymbolsOverides = [];
    internal readonly Dictionary<uint, JBuild> mBuildSymbolsOverides = [];
    internal readonly HashSet<uint> mSymbolsHideHashSet = [];
    internal readonly HashSet<uint> mHideLayerHashSet = [];
    internal readonly Dictionary<uint, Color> mOverSymbolsColorsHash = [];

    bool bUpdateSymbols;
    bool mOverrideBuildUpdate;
    Color mModelColor = defModelColor;
    Color mAddColor = Color.Black;
    float mDissolveFactor;

    public List<JSymbolsOveride> SymbolsOveridesList => mSymbolsOveridesList;

    /// <summary>Names of the builds that are laid over its own.</summary>
    public List<string> OverrideBuild => mOverriderBuildName;

    public HashSet<string> SymbolsHides => mSymbolsHides;

    public HashSet<string> HideLayers => mHideLayers;

    public Dictionary<string, Color> OverSymbolsColor => mOverSymbolsColors;

    /// <summary>Multiplies the colours of all symbols. An alpha up to 0.9 makes the figure translucent as a whole.</summary>
    public Color ModelColor
    {
        get => mModelColor;
        set
        {
            if (IsSame(mModelColor, value))
                return;
            mModelColor = value;
            Invalidate();
        }
    }

    public Color AddColor
    {
        get => mAddColor;
        set
        {
            if (IsSame(mAddColor, value))
                return;
            mAddColor = value;
            WriteEffects();
        }
    }

    /// <summary>0 is whole, 1 is gone.</summary>
    public float DissolveFactor
    {
        get => mDissolveFactor;
        set
        {
            if (mDissolveFactor == value)
                return;
            mDissolveFactor = value;
            WriteEffects();
        }
    }

    /// <summary>Brighter than usual from its next frame on.</summary>
    public bool BShowHightLight { get; set; }

    /// <summary>How far its pictures lie in front of each other, in half hundredths of a unit.</summary>
    public float mLayerSpace
    {
        get;
        set
        {
            field = value;
            mCacheKey.CalcHashCode(JAnimCacheKey.LayerSpace);
            Invalidate();
        }
    } = 0.1f;

    /// <summary>Moves all pictures away from the camera, by so many layers.</summary>
    public int FinalOffset
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            Invalidate();
        }
    }

    /// <summary>Draws a symbol of another build in front of one of its own.</summary>
    /// <returns>False when it does so already.</returns>
    public bool AddSymbolOverride(string symbols, string build, string newsymbols)
    {
        var added = new JSymbolsOveride(symbols, build, newsymbols);
        if (mSymbolsOveridesList.Contains(added))
            return false;
        mSymbolsOveridesList.Add(added);
        AddAssets(build);
        Mark(true);
        return true;
    }

    /// <summary>Takes back the first one for that symbol.</summary>
    public void RemoveSymbolOverride(string symbols)
    {
        int index = mSymbolsOveridesList.FindIndex(entry => entry.mOldSymbols == symbols);
        if (index >= 0)
            RemoveSymbolOverride(index);
    }

    public void RemoveSymbolOverride(int index)
    {
        mSymbolsOveridesList.RemoveAt(index);
        Mark(true);
    }

    /// <summary>The build that a symbol is drawn from, or empty.</summary>
    public string GetSymbolOverride(string symbols)
    {
        // A closure would cost something in each frame.
        foreach (var entry in mSymbolsOveridesList)
        {
            if (entry.mOldSymbols == symbols)
                return entry.mBuild;
        }
        return "";
    }

    public void ClearSymbolOverride()
    {
        mSymbolsOveridesList.Clear();
        mSymbolsOverides.Clear();
        Mark(true);
        mCacheKey.CalcHashCode(JAnimCacheKey.SymbolOverrides);
    }

    /// <summary>Draws the same symbol of another build; none takes that back.</summary>
    public void ChangeSymbolPicture(string part, string? build)
    {
        if (string.IsNullOrEmpty(build))
            RemoveSymbolOverride(part);
        else
            AddSymbolOverride(part, build, part);
    }

    /// <summary>Lays a build over the others: the symbols that it has are drawn from it.</summary>
    public void AddOverrideBuild(string build)
    {
        if (build.Length == 0 || mOverriderBuildName.Contains(build))
            return;
        mOverriderBuildName.Add(build);
        AddAssets(build);
        MarkBuilds();
    }

    public void RemoveOverrideBuild(string build)
    {
        mOverriderBuildName.Remove(build);
        MarkBuilds();
    }

    public void ClearOverrrideBuild()
    {
        mOverriderBuildName.Clear();
        mBuildSymbolsOverides.Clear();
        MarkBuilds();
        mCacheKey.CalcHashCode(JAnimCacheKey.OverrideBuilds);
    }

    /// <summary>For scripts, which name more than is needed.</summary>
    public void ChangeSymbolWithBuildName(string build, string animation, string symbols) => AddOverrideBuild(build);

    public void ClearSymbolWithBuildName(string build, string animation, string symbols) => ClearOverrrideBuild();

    public void AddHideLayers(string layer) => Mark(mHideLayers.Add(layer));

    public void RemoveHideLayers(string layer) => Mark(mHideLayers.Remove(layer));

    public void ClearHideLayers()
    {
        mHideLayers.Clear();
        mHideLayerHashSet.Clear();
        Mark(true);
        mCacheKey.CalcHashCode(JAnimCacheKey.HiddenLayers);
    }

    public void ChangeLayerVisiable(bool visiable, string layer)
    {
        if (visiable)
            RemoveHideLayers(layer);
        else
            AddHideLayers(layer);
    }

    public void AddHideSymbols(string symbol) => Mark(mSymbolsHides.Add(symbol));

    public void RemoveHideSymbols(string symbol) => Mark(mSymbolsHides.Remove(symbol));

    public void ClearHideSymbols()
    {
        mSymbolsHides.Clear();
        mSymbolsHideHashSet.Clear();
        Mark(true);
        mCacheKey.CalcHashCode(JAnimCacheKey.HiddenSymbols);
    }

    public void ChangeSymbolVisiable(bool visiable, string symbol)
    {
        if (visiable)
            RemoveHideSymbols(symbol);
        else
            AddHideSymbols(symbol);
    }

    public void OverrideSymbolsColor(string symbol, Color color)
    {
        mOverSymbolsColors[symbol] = color;
        Mark(true);
    }

    /// <summary>For all symbols that have a colour of their own already.</summary>
    public void OverrideSymbolsColor(Color color)
    {
        foreach (string symbol in mOverSymbolsColors.Keys)
            mOverSymbolsColors[symbol] = color;
        Mark(true);
    }

    public void ChangeSymbolColor(string symbol, Color color) => OverrideSymbolsColor(symbol, color);

    public void RemoveSymbolsColor(string symbol) => Mark(mOverSymbolsColors.Remove(symbol));

    /// <summary>Brings what the frames are drawn with in line with what callers named.</summary>
    public void UpdateSymbols()
    {
        bUpdateSymbols = false;
        mSymbolsHideHashSet.Clear();
        mSymbolsHideHashSet.UnionWith(mSymbolsHides.Select(UtilHash.Hash));
        mHideLayerHashSet.Clear();
        mHideLayerHashSet.UnionWith(mHideLayers.Select(UtilHash.Hash));
        mSymbolsOverides.Clear();
        foreach (var entry in mSymbolsOveridesList)
        {
            if (!mSymbolsOverides.TryGetValue(entry.mOldSymbolHash, out var same))
                mSymbolsOverides[entry.mOldSymbolHash] = same = [];
            same.Add(entry);
        }
        mOverSymbolsColorsHash.Clear();
        foreach (var (symbol, color) in mOverSymbolsColors)
            mOverSymbolsColorsHash[UtilHash.Hash(symbol)] = color;
        mCacheKey.CalcHashCodes();
        mInvalidate = true;
    }

    /// <summary>Looks the builds up again; those that aren't loaded yet are looked for with the next frame.</summary>
    public void UpdateOverrrideBuild()
    {
        mOverrideBuildUpdate = false;
        int before = mCacheKey.GetHashCode();
        mBuildSymbolsOverides.Clear();
        foreach (string name in mOverriderBuildName)
        {
            if (JAnimLoader.TryGetBuild(name) is not { } build)
            {
                mOverrideBuildUpdate = true;
                continue;
            }
            foreach (var symbol in build.mBuildSymbols)
                mBuildSymbolsOverides[symbol.mSymbolName] = build;
        }
        mCacheKey.CalcHashCode(JAnimCacheKey.OverrideBuilds);
        mInvalidate |= mCacheKey.GetHashCode() != before;
    }

    /// <summary>A figure that rests wakes to show what has changed.</summary>
    void Mark(bool changed)
    {
        if (!changed)
            return;
        bUpdateSymbols = true;
        EnableUpdate();
    }

    void MarkBuilds()
    {
        mOverrideBuildUpdate = true;
        EnableUpdate();
    }

    void CopyAppearance(JAnimRender other)
    {
        mSymbolsOverride.CopyFrom(other.mSymbolsOverride);
        mSymbolsOveridesList.CopyFrom(other.mSymbolsOveridesList);
        mOverriderBuildName.CopyFrom(other.mOverriderBuildName);
        mSymbolsHides.CopyFrom(other.mSymbolsHides);
        mHideLayers.CopyFrom(other.mHideLayers);
        mOverSymbolsColors.CopyFrom(other.mOverSymbolsColors);
        mModelColor = other.mModelColor;
        mAddColor = other.mAddColor;
        mDissolveFactor = other.mDissolveFactor;
        FinalOffset = other.FinalOffset;
        UpdateOverrrideBuild();
        UpdateSymbols();
    }
}
