using Engine.Graphics;

namespace Game;

public sealed partial class JAnimRender
{
    // What callers name, and below it the same by hash, as the frames are drawn with it.
    readonly List<JSymbolsOveride> symbolOverrides = [];
    readonly List<string> overridingBuilds = [];
    readonly HashSet<string> hiddenSymbols = [];
    readonly HashSet<string> hiddenLayers = [];
    readonly Dictionary<string, Color> symbolColors = [];

    internal readonly Dictionary<uint, List<JSymbolsOveride>> mSymbolsOverides = [];
    internal readonly Dictionary<uint, JBuild> mBuildSymbolsOverides = [];
    internal readonly HashSet<uint> mSymbolsHideHashSet = [];
    internal readonly HashSet<uint> mHideLayerHashSet = [];
    internal readonly Dictionary<uint, Color> mOverSymbolsColorsHash = [];

    bool bUpdateSymbols;
    bool overridingBuildsChanged;
    Color modelColor = defModelColor;
    Color shownAddColor = Color.Black;
    float dissolvedPart;

    public List<JSymbolsOveride> SymbolsOveridesList => symbolOverrides;

    /// <summary>Names of the builds that are laid over its own.</summary>
    public List<string> OverrideBuild => overridingBuilds;

    public HashSet<string> SymbolsHides => hiddenSymbols;

    public HashSet<string> HideLayers => hiddenLayers;

    public Dictionary<string, Color> OverSymbolsColor => symbolColors;

    /// <summary>Multiplies the colours of all symbols. An alpha up to 0.9 makes the figure translucent as a whole.</summary>
    public Color ModelColor
    {
        get => modelColor;
        set
        {
            if (IsSame(modelColor, value))
                return;
            modelColor = value;
            Invalidate();
        }
    }

    public Color AddColor
    {
        get => shownAddColor;
        set
        {
            if (IsSame(shownAddColor, value))
                return;
            shownAddColor = value;
            WriteEffects();
        }
    }

    /// <summary>0 is whole, 1 is gone.</summary>
    public float DissolveFactor
    {
        get => dissolvedPart;
        set
        {
            if (dissolvedPart == value)
                return;
            dissolvedPart = value;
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
            cacheKey.CalcHashCode(JAnimCacheKey.LayerSpace);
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
        if (symbolOverrides.Contains(added))
            return false;
        symbolOverrides.Add(added);
        AddAssets(build);
        Mark(true);
        return true;
    }

    /// <summary>Takes back the first one for that symbol.</summary>
    public void RemoveSymbolOverride(string symbols)
    {
        int index = symbolOverrides.FindIndex(entry => entry.mOldSymbols == symbols);
        if (index >= 0)
            RemoveSymbolOverride(index);
    }

    public void RemoveSymbolOverride(int index)
    {
        symbolOverrides.RemoveAt(index);
        Mark(true);
    }

    /// <summary>The build that a symbol is drawn from, or empty.</summary>
    public string GetSymbolOverride(string symbols)
    {
        // A closure would cost something in each frame.
        foreach (var entry in symbolOverrides)
        {
            if (entry.mOldSymbols == symbols)
                return entry.mBuild;
        }
        return "";
    }

    public void ClearSymbolOverride()
    {
        symbolOverrides.Clear();
        mSymbolsOverides.Clear();
        Mark(true);
        cacheKey.CalcHashCode(JAnimCacheKey.SymbolOverrides);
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
        if (build.Length == 0 || overridingBuilds.Contains(build))
            return;
        overridingBuilds.Add(build);
        AddAssets(build);
        MarkBuilds();
    }

    public void RemoveOverrideBuild(string build)
    {
        overridingBuilds.Remove(build);
        MarkBuilds();
    }

    public void ClearOverrrideBuild()
    {
        overridingBuilds.Clear();
        mBuildSymbolsOverides.Clear();
        MarkBuilds();
        cacheKey.CalcHashCode(JAnimCacheKey.OverrideBuilds);
    }

    /// <summary>For scripts, which name more than is needed.</summary>
    public void ChangeSymbolWithBuildName(string build, string animation, string symbols) => AddOverrideBuild(build);

    public void ClearSymbolWithBuildName(string build, string animation, string symbols) => ClearOverrrideBuild();

    public void AddHideLayers(string layer) => Mark(hiddenLayers.Add(layer));

    public void RemoveHideLayers(string layer) => Mark(hiddenLayers.Remove(layer));

    public void ClearHideLayers()
    {
        hiddenLayers.Clear();
        mHideLayerHashSet.Clear();
        Mark(true);
        cacheKey.CalcHashCode(JAnimCacheKey.HiddenLayers);
    }

    public void ChangeLayerVisiable(bool visiable, string layer)
    {
        if (visiable)
            RemoveHideLayers(layer);
        else
            AddHideLayers(layer);
    }

    public void AddHideSymbols(string symbol) => Mark(hiddenSymbols.Add(symbol));

    public void RemoveHideSymbols(string symbol) => Mark(hiddenSymbols.Remove(symbol));

    public void ClearHideSymbols()
    {
        hiddenSymbols.Clear();
        mSymbolsHideHashSet.Clear();
        Mark(true);
        cacheKey.CalcHashCode(JAnimCacheKey.HiddenSymbols);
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
        symbolColors[symbol] = color;
        Mark(true);
    }

    /// <summary>For all symbols that have a colour of their own already.</summary>
    public void OverrideSymbolsColor(Color color)
    {
        foreach (string symbol in symbolColors.Keys)
            symbolColors[symbol] = color;
        Mark(true);
    }

    public void ChangeSymbolColor(string symbol, Color color) => OverrideSymbolsColor(symbol, color);

    public void RemoveSymbolsColor(string symbol) => Mark(symbolColors.Remove(symbol));

    /// <summary>Brings what the frames are drawn with in line with what callers named.</summary>
    public void UpdateSymbols()
    {
        bUpdateSymbols = false;
        mSymbolsHideHashSet.Clear();
        mSymbolsHideHashSet.UnionWith(hiddenSymbols.Select(UtilHash.Hash));
        mHideLayerHashSet.Clear();
        mHideLayerHashSet.UnionWith(hiddenLayers.Select(UtilHash.Hash));
        mSymbolsOverides.Clear();
        foreach (var entry in symbolOverrides)
        {
            if (!mSymbolsOverides.TryGetValue(entry.mOldSymbolHash, out var same))
                mSymbolsOverides[entry.mOldSymbolHash] = same = [];
            same.Add(entry);
        }
        mOverSymbolsColorsHash.Clear();
        foreach (var (symbol, color) in symbolColors)
            mOverSymbolsColorsHash[UtilHash.Hash(symbol)] = color;
        cacheKey.CalcHashCodes();
        isOutdated = true;
    }

    /// <summary>Looks the builds up again; those that aren't loaded yet are looked for with the next frame.</summary>
    public void UpdateOverrrideBuild()
    {
        overridingBuildsChanged = false;
        int before = cacheKey.GetHashCode();
        mBuildSymbolsOverides.Clear();
        foreach (string name in overridingBuilds)
        {
            if (JAnimLoader.TryGetBuild(name) is not { } build)
            {
                overridingBuildsChanged = true;
                continue;
            }
            foreach (var symbol in build.mBuildSymbols)
                mBuildSymbolsOverides[symbol.mSymbolName] = build;
        }
        cacheKey.CalcHashCode(JAnimCacheKey.OverrideBuilds);
        isOutdated |= cacheKey.GetHashCode() != before;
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
        overridingBuildsChanged = true;
        EnableUpdate();
    }

    void CopyAppearance(JAnimRender other)
    {
        mSymbolsOverride.CopyFrom(other.mSymbolsOverride);
        symbolOverrides.CopyFrom(other.symbolOverrides);
        overridingBuilds.CopyFrom(other.overridingBuilds);
        hiddenSymbols.CopyFrom(other.hiddenSymbols);
        hiddenLayers.CopyFrom(other.hiddenLayers);
        symbolColors.CopyFrom(other.symbolColors);
        modelColor = other.modelColor;
        shownAddColor = other.shownAddColor;
        dissolvedPart = other.dissolvedPart;
        FinalOffset = other.FinalOffset;
        UpdateOverrrideBuild();
        UpdateSymbols();
    }
}
