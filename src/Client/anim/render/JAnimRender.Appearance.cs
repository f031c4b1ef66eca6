using Engine.Graphics;

namespace Game;

public sealed partial class JAnimRender
{
    // Callers set these values by name. The dictionaries below contain the same values by hash, for drawing frames.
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
    float dissolveAmount;

    public List<JSymbolsOveride> SymbolsOveridesList => symbolOverrides;

    /// <summary>The names of builds that replace symbols of the figure's own build.</summary>
    public List<string> OverrideBuild => overridingBuilds;

    public HashSet<string> SymbolsHides => hiddenSymbols;

    public HashSet<string> HideLayers => hiddenLayers;

    public Dictionary<string, Color> OverSymbolsColor => symbolColors;

    /// <summary>Multiplied with the colours of all symbols. If alpha is 0.9 or less, the whole figure is translucent.</summary>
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

    /// <summary>From 0 for fully visible to 1 for invisible.</summary>
    public float DissolveFactor
    {
        get => dissolveAmount;
        set
        {
            if (dissolveAmount == value)
                return;
            dissolveAmount = value;
            WriteEffects();
        }
    }

    /// <summary>Highlights the figure from its next frame on.</summary>
    public bool BShowHightLight { get; set; }

    /// <summary>The distance between two layers, where 1 is 0.02 world units.</summary>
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

    /// <summary>Moves the whole figure away from the camera by this many layers.</summary>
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

    /// <summary>Draws a symbol of another build in front of one of the figure's own symbols.</summary>
    /// <returns>False if this override already exists.</returns>
    public bool AddSymbolOverride(string symbols, string build, string newsymbols)
    {
        var added = new JSymbolsOveride(symbols, build, newsymbols);
        if (symbolOverrides.Contains(added))
            return false;
        symbolOverrides.Add(added);
        AddAssets(build);
        MarkChanged();
        return true;
    }

    /// <summary>Removes the first override of that symbol.</summary>
    public void RemoveSymbolOverride(string symbols)
    {
        int index = symbolOverrides.FindIndex(entry => entry.mOldSymbols == symbols);
        if (index >= 0)
            RemoveSymbolOverride(index);
    }

    public void RemoveSymbolOverride(int index)
    {
        symbolOverrides.RemoveAt(index);
        MarkChanged();
    }

    /// <summary>The build that overrides a symbol, or an empty text.</summary>
    public string GetSymbolOverride(string symbols)
    {
        // No LINQ: this is called each frame, and a closure would allocate memory.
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
        MarkChanged();
        cacheKey.CalcHashCode(JAnimCacheKey.SymbolOverrides);
    }

    /// <summary>Draws the same symbol of another build. Null removes the override again.</summary>
    public void ChangeSymbolPicture(string part, string? build)
    {
        if (string.IsNullOrEmpty(build))
            RemoveSymbolOverride(part);
        else
            AddSymbolOverride(part, build, part);
    }

    /// <summary>Replaces all symbols that the build contains.</summary>
    public void AddOverrideBuild(string build)
    {
        if (build.Length == 0 || overridingBuilds.Contains(build))
            return;
        overridingBuilds.Add(build);
        AddAssets(build);
        MarkBuildsChanged();
    }

    public void RemoveOverrideBuild(string build)
    {
        overridingBuilds.Remove(build);
        MarkBuildsChanged();
    }

    public void ClearOverrrideBuild()
    {
        overridingBuilds.Clear();
        mBuildSymbolsOverides.Clear();
        MarkBuildsChanged();
        cacheKey.CalcHashCode(JAnimCacheKey.OverrideBuilds);
    }

    /// <summary>For scripts, which pass additional arguments.</summary>
    public void ChangeSymbolWithBuildName(string build, string animation, string symbols) => AddOverrideBuild(build);

    public void ClearSymbolWithBuildName(string build, string animation, string symbols) => ClearOverrrideBuild();

    public void AddHideLayers(string layer) => MarkChanged(hiddenLayers.Add(layer));

    public void RemoveHideLayers(string layer) => MarkChanged(hiddenLayers.Remove(layer));

    public void ClearHideLayers()
    {
        hiddenLayers.Clear();
        mHideLayerHashSet.Clear();
        MarkChanged();
        cacheKey.CalcHashCode(JAnimCacheKey.HiddenLayers);
    }

    public void ChangeLayerVisiable(bool visiable, string layer)
    {
        if (visiable)
            RemoveHideLayers(layer);
        else
            AddHideLayers(layer);
    }

    public void AddHideSymbols(string symbol) => MarkChanged(hiddenSymbols.Add(symbol));

    public void RemoveHideSymbols(string symbol) => MarkChanged(hiddenSymbols.Remove(symbol));

    public void ClearHideSymbols()
    {
        hiddenSymbols.Clear();
        mSymbolsHideHashSet.Clear();
        MarkChanged();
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
        MarkChanged();
    }

    /// <summary>Changes all symbols that have a colour of their own.</summary>
    public void OverrideSymbolsColor(Color color)
    {
        foreach (string symbol in symbolColors.Keys)
            symbolColors[symbol] = color;
        MarkChanged();
    }

    public void ChangeSymbolColor(string symbol, Color color) => OverrideSymbolsColor(symbol, color);

    public void RemoveSymbolsColor(string symbol) => MarkChanged(symbolColors.Remove(symbol));

    /// <summary>Updates the hashes after changes by name.</summary>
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

    /// <summary>Looks up the overriding builds again. Missing ones are looked up again in the next frame.</summary>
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

    /// <summary>Also enables a figure that has stopped updating, so that it shows the change.</summary>
    void MarkChanged(bool changed = true)
    {
        if (!changed)
            return;
        bUpdateSymbols = true;
        EnableUpdate();
    }

    void MarkBuildsChanged()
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
        dissolveAmount = other.dissolveAmount;
        FinalOffset = other.FinalOffset;
        UpdateOverrrideBuild();
        UpdateSymbols();
    }
}
