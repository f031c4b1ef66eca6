/*
 * Indexes the upgrade rows by name in FormatData; GetConfigByPrefab compares its prefab with that
 * name and returns null without a match.
 */
namespace PallixResource;

/// <summary>How weapons are made better.</summary>
public sealed partial class Resweapon_platformListImp
{
    public Dictionary<string, Resweapon_platform> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Name);

    public Resweapon_platform? GetConfigByPrefab(string prefab) => Dict.GetValueOrDefault(prefab);
}
