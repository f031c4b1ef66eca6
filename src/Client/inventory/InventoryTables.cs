using System.Text.RegularExpressions;
using Engine;
using Game;

namespace PallixResource;

/// <summary>The protection of armour.</summary>
public sealed partial class ResarmorListImp
{
    Dictionary<string, Resarmor> byPrefab = [];

    public override void FormatData() => byPrefab = RowsBy(row => row.Prefab);

    public Resarmor? GetArmor(string prefab) => byPrefab.GetValueOrDefault(prefab);
}

/// <summary>The effects of equipment.</summary>
public sealed partial class ResequippableListImp
{
    Dictionary<string, Resequippable> mdic = [];

    public override void FormatData() => mdic = RowsBy(row => row.Name);

    public Resequippable? GetItem(string name) => mdic.GetValueOrDefault(name);
}

/// <summary>Items that belong to the account instead of the role.</summary>
public sealed partial class Resitem_globalListImp
{
    public Resitem_global? GetConfigById(int ID) => Find(ID);

    /// <summary>The first item with that prefab. Slow: it searches all rows.</summary>
    public Resitem_global? GetConfigByPrefab(string? prefab) => Rows.FirstOrDefault(row => row.Prefab == prefab);
}

/// <summary>Items by the names of their templates.</summary>
public sealed partial class Resitem_templateListImp
{
    Dictionary<string, Resitem_template> mdic = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
            row.Initial();
        mdic = RowsBy(row => row.Name);
    }

    public Resitem_template? GetItem(string name) => mdic.GetValueOrDefault(name);
}

/// <summary>The descriptions of items.</summary>
public sealed partial class Resitem_tipsListImp
{
    Dictionary<string, Resitem_tips> tipsByPrefab = [];

    public override void FormatData() => tipsByPrefab = RowsBy(row => row.Prefab);

    public Resitem_tips? GetTipsByPrefab(string prefab) => tipsByPrefab.GetValueOrDefault(prefab);

    public Resitem_tips? GetTipsById(int id) => Find(id);
}

/// <summary>The types of materials for pets.</summary>
public sealed partial class Respets_material_classifyListImp
{
    /// <summary>Does nothing. Scripts can replace it to process the rows.</summary>
    public override void FormatData() { }
}

public sealed partial class ResrecipeListImp
{
    Dictionary<int, List<Resrecipe>>? tabIdFilter;

    /// <summary>The sorted recipes of each tab. Reading this also fills in their materials.</summary>
    public Dictionary<int, List<Resrecipe>> TabIdFilter => tabIdFilter ??= FilterByTabId();

    Dictionary<int, List<Resrecipe>> FilterByTabId()
    {
        foreach (var row in Rows)
        {
            foreach (Match pair in Material().Matches(row.MaterialIdNum))
            {
                if (!int.TryParse(pair.Groups["Key"].ValueSpan, out int item) || !int.TryParse(pair.Groups["Value"].ValueSpan, out int count)
                    || !row.Table.TryAdd(item, count))
                    Log.Error($"Recipe {row.Id} has an invalid material, which is ignored: {pair.Value}");
            }
        }
        return Rows.GroupBy(row => row.Tabid).ToDictionary(tab => tab.Key, tab => tab.OrderBy(row => row.Sort).ToList());
    }

    /// <summary>Also matches full-width digits, so that they are reported.</summary>
    [GeneratedRegex(@"\{\s*(?<Key>\d+)\s*,\s*(?<Value>\d+)\s*\}")]
    private static partial Regex Material();
}

/// <summary>Weapons, including bare hands.</summary>
public sealed partial class ResweaponListImp
{
    const string Hand = "hand";
    const float DefaultRange = 3;
    const float DefaultHitDelay = 0.4f;

    readonly Dictionary<string, Resskill?> weaponSkillDic = [];
    Dictionary<string, Resweapon> byWeapon = [];

    public override void FormatData() => byWeapon = RowsBy(row => row.Name);

    public string CheckWeaponName(string? weaponName) => string.IsNullOrEmpty(weaponName) ? Hand : weaponName;

    public Resweapon? GetWeapon(string? weaponName) => byWeapon.GetValueOrDefault(CheckWeaponName(weaponName));

    /// <param name="weapon">Null for bare hands.</param>
    public Resweapon? GetCurrentAttackWeapon(InventoryItem? weapon) => GetWeapon(weapon?.Prefab);

    public float GetAttackRange(string? weaponName) => GetWeapon(weaponName)?.Attackrange ?? DefaultRange;

    /// <summary>The time until an attack of the local player hits, according to the config table.</summary>
    public float GetCurrentAttackTime() =>
        GameApp.Instance.GameData.Self.BagData.GetWeaponExcelMsg()?.HitDelayTime ?? DefaultHitDelay;

    /// <summary>Cached for each weapon.</summary>
    public Resskill? GetWeaponSkill(string? weaponName)
    {
        string name = CheckWeaponName(weaponName);
        if (!weaponSkillDic.TryGetValue(name, out var skill))
        {
            skill = GetWeapon(name) is { } weapon ? DBManager.Getinstance().GetResskillList().Find(weapon.SkillID) : null;
            weaponSkillDic[name] = skill;
        }
        return skill;
    }
}

/// <summary>How weapons can be upgraded.</summary>
public sealed partial class Resweapon_platformListImp
{
    public Dictionary<string, Resweapon_platform> Dict { get; private set; } = [];

    public override void FormatData() => Dict = RowsBy(row => row.Name);

    public Resweapon_platform? GetConfigByPrefab(string prefab) => Dict.GetValueOrDefault(prefab);
}
