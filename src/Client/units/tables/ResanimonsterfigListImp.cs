namespace PallixResource;

/// <summary>What creatures are like, by the names of their templates.</summary>
public sealed partial class ResanimonsterfigListImp
{
    public Dictionary<string, Resanimonsterfig> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Name);

    public Resanimonsterfig? GetByPrefab(string prefab) => Dict.GetValueOrDefault(prefab);
}
