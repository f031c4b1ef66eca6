namespace GKMap;

public sealed class BigWorldConfig
{
    /// <summary>The key of a class in <see cref="BigWorldMap.styles"/>.</summary>
    public string mapStyle = BigWorldMap.styles.GetDefaultKey<BigWorldTypeAttribute>();
    public int maxWidth = 1024;
    public int maxHeight = 1024;

    public BigWorldConfig Clone() => (BigWorldConfig)MemberwiseClone();
}
