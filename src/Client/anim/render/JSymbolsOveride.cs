namespace Game;

/// <summary>Draws a symbol of another build (the new one) in front of one of the figure's own symbols (the old one).</summary>
[ForScripts]
public sealed class JSymbolsOveride(string oldSymbols, string build, string newSymbols)
{
    public string mOldSymbols => oldSymbols;

    public string mBuild => build;

    public string mNewSymbols => newSymbols;

    public uint mOldSymbolHash { get; } = UtilHash.Hash(oldSymbols);

    public uint mNewSymbolHash { get; } = UtilHash.Hash(newSymbols);

    public uint BuildHash { get; } = UtilHash.Hash(build);

    public override int GetHashCode() => (int)((mOldSymbolHash << 12) + (BuildHash << 18) + (mNewSymbolHash << 6));

    public override bool Equals(object? other) => other is JSymbolsOveride same
        && mOldSymbolHash == same.mOldSymbolHash && mNewSymbolHash == same.mNewSymbolHash && mBuild == same.mBuild;
}
