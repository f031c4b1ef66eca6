namespace GKMap;

public sealed class BigWorldConfig
{
    /// <summary>The key of a class of <see cref="BigWorldMap.styles"/>; empty for the usual one.</summary>
    public string mapStyle = "";
    public int maxWidth = 1024;
    public int maxHeight = 1024;

    public BigWorldConfig Clone() => (BigWorldConfig)MemberwiseClone();
}
