using Engine.Graphics;

namespace Game;

public sealed partial class JAnimRender
{
    internal readonly JAnimAppearance appearance = new();

    public List<JSymbolsOveride> SymbolsOveridesList => appearance.SymbolOverrides;

    /// <summary>
    /// For scripts: symbols that are replaced by others, by hash. Those in <see cref="SymbolsOveridesList"/> are only covered by others.
    /// </summary>
    public Dictionary<uint, uint> mSymbolsOverride => appearance.ReplacedSymbols;

    /// <summary>The names of builds that replace symbols of the figure's own build.</summary>
    public List<string> OverrideBuild => appearance.OverridingBuilds;

    public HashSet<string> SymbolsHides => appearance.HiddenSymbols;

    public HashSet<string> HideLayers => appearance.HiddenLayers;

    public Dictionary<string, Color> OverSymbolsColor => appearance.SymbolColors;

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
        if (SymbolsOveridesList.Contains(added))
            return false;
        SymbolsOveridesList.Add(added);
        AddAssets(build);
        MarkChanged();
        return true;
    }

    /// <summary>Removes the first override of that symbol.</summary>
    public void RemoveSymbolOverride(string symbols)
    {
        int index = SymbolsOveridesList.FindIndex(entry => entry.mOldSymbols == symbols);
        if (index >= 0)
            RemoveSymbolOverride(index);
    }

    public void RemoveSymbolOverride(int index)
    {
        SymbolsOveridesList.RemoveAt(index);
        MarkChanged();
    }

    /// <summary>The build that overrides a symbol, or an empty text.</summary>
    public string GetSymbolOverride(string symbols)
    {
        // No LINQ: this is called each frame, and a closure would allocate memory.
        foreach (var entry in SymbolsOveridesList)
        {
            if (entry.mOldSymbols == symbols)
                return entry.mBuild;
        }
        return "";
    }

    public void ClearSymbolOverride()
    {
        SymbolsOveridesList.Clear();
        MarkChanged();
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
        if (build.Length == 0 || OverrideBuild.Contains(build))
            return;
        OverrideBuild.Add(build);
        AddAssets(build);
        MarkChanged();
    }

    public void RemoveOverrideBuild(string build) => MarkChanged(OverrideBuild.Remove(build));

    public void ClearOverrrideBuild()
    {
        OverrideBuild.Clear();
        MarkChanged();
    }

    /// <summary>For scripts, which pass additional arguments.</summary>
    public void ChangeSymbolWithBuildName(string build, string animation, string symbols) => AddOverrideBuild(build);

    public void ClearSymbolWithBuildName(string build, string animation, string symbols) => ClearOverrrideBuild();

    public void AddHideLayers(string layer) => MarkChanged(HideLayers.Add(layer));

    public void RemoveHideLayers(string layer) => MarkChanged(HideLayers.Remove(layer));

    public void ClearHideLayers()
    {
        HideLayers.Clear();
        MarkChanged();
    }

    public void ChangeLayerVisiable(bool visiable, string layer)
    {
        if (visiable)
            RemoveHideLayers(layer);
        else
            AddHideLayers(layer);
    }

    public void AddHideSymbols(string symbol) => MarkChanged(SymbolsHides.Add(symbol));

    public void RemoveHideSymbols(string symbol) => MarkChanged(SymbolsHides.Remove(symbol));

    public void ClearHideSymbols()
    {
        SymbolsHides.Clear();
        MarkChanged();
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
        OverSymbolsColor[symbol] = color;
        MarkChanged();
    }

    /// <summary>Changes all symbols that have a colour of their own.</summary>
    public void OverrideSymbolsColor(Color color)
    {
        foreach (string symbol in OverSymbolsColor.Keys)
            OverSymbolsColor[symbol] = color;
        MarkChanged();
    }

    public void ChangeSymbolColor(string symbol, Color color) => OverrideSymbolsColor(symbol, color);

    public void RemoveSymbolsColor(string symbol) => MarkChanged(OverSymbolsColor.Remove(symbol));

    /// <summary>For scripts that have changed one of the collections above directly.</summary>
    public void UpdateSymbols()
    {
        appearance.MarkChanged();
        UpdateAppearance();
    }

    /// <inheritdoc cref="UpdateSymbols"/>
    public void UpdateOverrrideBuild() => UpdateSymbols();

    /// <summary>Also enables a figure that has stopped updating, so that it shows the change.</summary>
    void MarkChanged(bool changed = true)
    {
        if (!changed)
            return;
        appearance.MarkChanged();
        EnableUpdate();
    }

    void UpdateAppearance()
    {
        if (!appearance.Update())
            return;
        cacheKey.CalcHashCodes();
        isOutdated = true;
    }

    void CopyAppearance(JAnimRender other)
    {
        appearance.CopyFrom(other.appearance);
        materials.CopyFrom(other.materials);
        FinalOffset = other.FinalOffset;
        UpdateAppearance();
    }
}
