namespace PallixResource;

/// <summary>How high above units of a template their name floats.</summary>
public sealed partial class ResallprefabsListImp
{
    Dictionary<string, Resallprefabs> prefab_Lookup = [];

    public override void FormatData() => prefab_Lookup = RowsBy(row => row.Prefab);

    public Resallprefabs? GetPrefab(string prefab) => prefab_Lookup.GetValueOrDefault(prefab);
}
