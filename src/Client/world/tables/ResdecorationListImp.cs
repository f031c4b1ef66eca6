/*
 * Finds a decoration's row, or null, through an index by prefab name that FormatData builds.
 */
namespace PallixResource;

/// <summary>What can decorate a home.</summary>
public sealed partial class ResdecorationListImp
{
    Dictionary<string, Resdecoration> dict = [];

    public override void FormatData() => dict = RowsBy(row => row.PrefabName);

    public Resdecoration? GetItemByPrefabName(string name) => dict.GetValueOrDefault(name);
}
