/*
 * Indexes the armour rows by prefab, which is also what GetArmor expects; an unknown prefab gives
 * null.
 */
namespace PallixResource;

/// <summary>What armour holds off.</summary>
public sealed partial class ResarmorListImp
{
    Dictionary<string, Resarmor> mDic = [];

    public override void FormatData() => mDic = RowsBy(row => row.Prefab);

    public Resarmor? GetArmor(string weaponName) => mDic.GetValueOrDefault(weaponName);
}
