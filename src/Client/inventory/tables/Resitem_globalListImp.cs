namespace PallixResource;

/// <summary>All items.</summary>
public sealed partial class Resitem_globalListImp
{
    public Resitem_global? GetConfigById(int ID) => Find(ID);

    /// <summary>The first one of that template. It looks through all of them.</summary>
    public Resitem_global? GetConfigByPrefab(string? prefab) => Rows.FirstOrDefault(row => row.Prefab == prefab);
}
