using Engine.Graphics;

namespace Game;

/// <summary>
/// How a figure differs from its own build: replaced, hidden and coloured symbols. Callers change the names; frames are drawn with
/// their hashes, which follow in <see cref="Update"/>.
/// </summary>
sealed class JAnimAppearance
{
    readonly Dictionary<uint, List<JSymbolsOveride>> overridesByHash = [];
    readonly Dictionary<uint, uint> replacements = [];
    readonly Dictionary<uint, JBuild> buildsBySymbol = [];
    readonly HashSet<uint> hiddenSymbolHashes = [];
    readonly HashSet<uint> hiddenLayerHashes = [];
    readonly Dictionary<uint, Color> colorsByHash = [];
    bool isOutdated;

    /// <summary>How many of the overriding builds were loaded at the latest update.</summary>
    int foundBuilds;

    /// <summary>Drawn in front of the figure's own symbols.</summary>
    public List<JSymbolsOveride> SymbolOverrides { get; } = [];

    /// <summary>Symbols of the figure that are drawn as others, by hash.</summary>
    public Dictionary<uint, uint> ReplacedSymbols { get; } = [];

    /// <summary>The names of builds that replace symbols of the figure's own build.</summary>
    public List<string> OverridingBuilds { get; } = [];

    public HashSet<string> HiddenSymbols { get; } = [];

    public HashSet<string> HiddenLayers { get; } = [];

    public Dictionary<string, Color> SymbolColors { get; } = [];

    public void MarkChanged() => isOutdated = true;

    /// <summary>Called each frame. Looks up all names again after a change, or when a missing build has loaded.</summary>
    /// <returns>Whether the figure may look different now.</returns>
    public bool Update()
    {
        if (!isOutdated && (foundBuilds == OverridingBuilds.Count || foundBuilds == CountLoadedBuilds()))
            return false;
        isOutdated = false;
        foundBuilds = CountLoadedBuilds();
        Store(HiddenSymbols, hiddenSymbolHashes);
        Store(HiddenLayers, hiddenLayerHashes);
        overridesByHash.Clear();
        foreach (var entry in SymbolOverrides)
        {
            if (!overridesByHash.TryGetValue(entry.mOldSymbolHash, out var same))
                overridesByHash[entry.mOldSymbolHash] = same = [];
            same.Add(entry);
        }
        replacements.Clear();
        replacements.CopyFrom(ReplacedSymbols);
        colorsByHash.Clear();
        foreach (var (symbol, color) in SymbolColors)
            colorsByHash[UtilHash.Hash(symbol)] = color;
        buildsBySymbol.Clear();
        foreach (string name in OverridingBuilds)
        {
            if (JAnimLoader.TryGetBuild(name) is not { } build)
                continue;
            foreach (var symbol in build.mBuildSymbols)
                buildsBySymbol[symbol.mSymbolName] = build;
        }
        return true;
    }

    public void CopyFrom(JAnimAppearance other)
    {
        SymbolOverrides.CopyFrom(other.SymbolOverrides);
        ReplacedSymbols.CopyFrom(other.ReplacedSymbols);
        OverridingBuilds.CopyFrom(other.OverridingBuilds);
        HiddenSymbols.CopyFrom(other.HiddenSymbols);
        HiddenLayers.CopyFrom(other.HiddenLayers);
        SymbolColors.CopyFrom(other.SymbolColors);
        isOutdated = true;
    }

    /// <summary>The overrides of a symbol, or null.</summary>
    public List<JSymbolsOveride>? OverridesOf(uint symbol) => overridesByHash.GetValueOrDefault(symbol);

    /// <summary>The symbol that is drawn instead of another, or that symbol itself.</summary>
    public uint ReplacementOf(uint symbol) => replacements.GetValueOrDefault(symbol, symbol);

    /// <summary>The build that replaces a symbol of the figure's own build, or null.</summary>
    public JBuild? BuildOf(uint symbol) => buildsBySymbol.GetValueOrDefault(symbol);

    public bool Hides(JAnimElement element) =>
        hiddenSymbolHashes.Contains(element.mSymbolHash) || hiddenLayerHashes.Contains(element.mFolderHash);

    /// <param name="symbol">The symbol that is drawn.</param>
    /// <param name="replaced">The symbol whose colour applies if the drawn one has none.</param>
    public Color ColorOf(uint symbol, uint replaced) =>
        colorsByHash.TryGetValue(symbol, out var color) || colorsByHash.TryGetValue(replaced, out color) ? color : Color.White;

    /// <summary>A hash code of one part, for <see cref="JAnimCacheKey"/>. It doesn't depend on the order of changes.</summary>
    public uint HashOf(int part)
    {
        uint sum = 0;
        switch (part)
        {
            case JAnimCacheKey.SymbolOverrides:
                foreach (var (symbol, overrides) in overridesByHash)
                {
                    sum += symbol * 8;
                    foreach (var entry in overrides)
                        sum += (uint)entry.GetHashCode();
                }
                foreach (var (symbol, replacement) in replacements)
                    sum += (uint)HashCode.Combine(symbol, replacement);
                break;
            case JAnimCacheKey.SymbolColors:
                foreach (var (symbol, color) in colorsByHash)
                    sum += (uint)HashCode.Combine(symbol, color);
                break;
            case JAnimCacheKey.OverrideBuilds:
                foreach (var (symbol, build) in buildsBySymbol)
                    sum += (uint)HashCode.Combine(symbol, build.mName);
                break;
            case JAnimCacheKey.HiddenLayers:
                foreach (uint layer in hiddenLayerHashes)
                    sum += layer;
                break;
            case JAnimCacheKey.HiddenSymbols:
                foreach (uint symbol in hiddenSymbolHashes)
                    sum += symbol;
                break;
        }
        return sum;
    }

    int CountLoadedBuilds()
    {
        int count = 0;
        foreach (string name in OverridingBuilds)
            count += JAnimLoader.TryGetBuild(name) != null ? 1 : 0;
        return count;
    }

    static void Store(HashSet<string> names, HashSet<uint> hashes)
    {
        hashes.Clear();
        foreach (string name in names)
            hashes.Add(UtilHash.Hash(name));
    }
}
