/*
 * Finds weapon rows by name, and from them the attack range and skill. Each lookup first passes
 * the name through CheckWeaponName, so null and an empty name both lead to the row "hand".
 */
using Game;

namespace PallixResource;

/// <summary>What weapons do. Bare hands are one too.</summary>
public sealed partial class ResweaponListImp
{
    const string Hand = "hand";
    const float ReachWithoutRow = 3;

    readonly Dictionary<string, Resskill?> weaponSkillDic = [];
    Dictionary<string, Resweapon> mDic = [];

    public override void FormatData() => mDic = RowsBy(row => row.Name);

    public string CheckWeaponName(string? weaponName) => string.IsNullOrEmpty(weaponName) ? Hand : weaponName;

    public Resweapon? GetWeapon(string? weaponName) => mDic.GetValueOrDefault(CheckWeaponName(weaponName));

    /// <summary>
    /// A weapon without a row reaches 3.
    /// </summary>
    public float GetAttackRange(string? weaponName) => GetWeapon(weaponName)?.Attackrange ?? ReachWithoutRow;

    /// <summary>Looked up once for each weapon.</summary>
    public Resskill? GetWeaponSkill(string? weaponName)
    {
        string name = CheckWeaponName(weaponName);
        if (!weaponSkillDic.TryGetValue(name, out var skill))
        {
            // A null result is stored too, so a weapon without a row or skill isn't searched for
            // again.
            skill = GetWeapon(name) is { } weapon ? DBManager.Getinstance().GetResskillList().Find(weapon.SkillID) : null;
            weaponSkillDic[name] = skill;
        }
        return skill;
    }
}
