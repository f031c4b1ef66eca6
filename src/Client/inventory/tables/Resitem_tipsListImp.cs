/*
 * Finds descriptions in two ways: by prefab through an index that FormatData builds, or by id
 * through the table's own Find.
 */
namespace PallixResource;

/// <summary>What is told about an item.</summary>
public sealed partial class Resitem_tipsListImp
{
    Dictionary<string, Resitem_tips> tipsByPrefab = [];

    public override void FormatData() => tipsByPrefab = RowsBy(row => row.Prefab);

    public Resitem_tips? GetTipsByPrefab(string prefab) => tipsByPrefab.GetValueOrDefault(prefab);

    public Resitem_tips? GetTipsById(int id) => Find(id);
}
