using System.Globalization;
using System.Numerics;
using Engine;
using Game;

namespace PallixResource;

/// <summary>The default appearance of each prefab. A prefab can have several rows.</summary>
public sealed partial class ResanimAsset_defaultListImp
{
    public Dictionary<string, AnimAsset> LocalAnimAsset { get; set; } = [];

    public Dictionary<string, ResanimAsset_default> PrefabAnimAsset { get; set; } = [];

    public override void FormatData()
    {
        PrefabAnimAsset = RowsBy(row => row.Prefab);
        LocalAnimAsset = PrefabAnimAsset.ToDictionary(row => row.Key, row => new AnimAsset { RawData = row.Value });
        foreach (var row in Rows)
        {
            var names = LocalAnimAsset[row.Prefab].AnimAssets;
            names.AddRange(SplitNames(row.AnimAsset).Except(names).ToArray());
        }
    }

    /// <summary>All animation files of a prefab, and its last row.</summary>
    public sealed class AnimAsset
    {
        public List<string> AnimAssets = [];
        public required ResanimAsset_default RawData;
    }
}

/// <summary>The parts of player characters, such as hair and clothes.</summary>
public sealed partial class ResavatarpartListImp
{
    /// <summary>The parts by the ids that icons contain.</summary>
    public readonly Dictionary<int, Resavatarpart> ID2Dict = [];

    // The parts by type, from 1 to 5, and by sex.
    public List<Resavatarpart> m_Hair_MaleList = [];
    public List<Resavatarpart> m_Hair_FeMaleList = [];
    public List<Resavatarpart> m_Face_MaleList = [];
    public List<Resavatarpart> m_Face_FeMaleList = [];
    public List<Resavatarpart> m_Facial_MaleList = [];
    public List<Resavatarpart> m_Facial_FeMaleList = [];
    public List<Resavatarpart> m_Makeup_MaleList = [];
    public List<Resavatarpart> m_Makeup_FeMaleList = [];
    public List<Resavatarpart> m_Moustache_MaleList = [];
    public List<Resavatarpart> m_Moustache_FeMaleList = [];

    public override void FormatData()
    {
        foreach (var row in Rows)
        {
            if (ID2Dict.ContainsKey(row.UID))
                Log.Error("重复的ID，需要检查"); // "Duplicate id: check the table"
            ID2Dict[row.UID] = row;
        }
        var parts = Rows.OrderBy(row => row.ID).ToLookup(row => (row.Part, IsMale: row.Sex == 0));
        (m_Hair_MaleList, m_Hair_FeMaleList) = OfType(1);
        (m_Face_MaleList, m_Face_FeMaleList) = OfType(2);
        (m_Facial_MaleList, m_Facial_FeMaleList) = OfType(3);
        (m_Makeup_MaleList, m_Makeup_FeMaleList) = OfType(4);
        (m_Moustache_MaleList, m_Moustache_FeMaleList) = OfType(5);

        (List<Resavatarpart>, List<Resavatarpart>) OfType(int type) => ([.. parts[(type, true)]], [.. parts[(type, false)]]);
    }

    /// <exception cref="KeyNotFoundException">No part has this id.</exception>
    public Resavatarpart GetItemByUID(int UID) => ID2Dict[UID];

    /// <summary>The parts of one type that a role can wear.</summary>
    /// <param name="sex">0 for any, although it means male in the rows.</param>
    public List<Resavatarpart> GetPart(int modID, int sex, int part) =>
    [
        .. Rows.Where(row => row.Part == part)
            .Where(row => row.Templateid == modID || row.Templateid == 0)
            .Where(row => sex == 0 || row.Sex == sex),
    ];
}

/// <summary>The roles that players can choose. Several rows of the same role differ in their appearance.</summary>
public sealed partial class ResmainroleinfoListImp
{
    List<List<Resmainroleinfo>> roles = [];

    /// <summary>Only uses the rows before the first one with Player = 1.</summary>
    public override void FormatData()
    {
        var rows = Rows.TakeWhile(row => row.Player != 1).ToList();
        rows.ForEach(row => row.InitAvatarpartList());
        roles = [.. rows.GroupBy(row => row.Roleid).Select(role => role.ToList())];
        roles.Sort((one, other) => one == other ? 0 : SortByRoldId(one, other));
    }

    /// <returns>1 if the first one comes after the second.</returns>
    public int SortByRoldId(List<Resmainroleinfo> list1, List<Resmainroleinfo> list2) =>
        list1[0].Roleid < list2[0].Roleid ? 1 : -1;

    /// <summary>Sorted by id, the highest first.</summary>
    public List<List<Resmainroleinfo>> GetRoleList() => roles;

    public int GetRoleListSize() => roles.Count;
}

/// <summary>The symbols to which other units or effects are attached.</summary>
public sealed partial class RessymbolsListImp
{
    public Dictionary<string, Ressymbols> LocalRessymbols { get; set; } = [];

    public override void FormatData()
    {
        LocalRessymbols = [];
        foreach (var row in Rows)
        {
            if (LocalRessymbols.TryAdd(row.Prefab, row) && row.Offset.Split('%') is [var x, var y, var z])
                row.OffsetPos = new Vector3(ReadNumber(x), ReadNumber(y), ReadNumber(z));
        }
    }

    public Ressymbols? GetRessymbolsByPrefab(string prefab) => LocalRessymbols.GetValueOrDefault(prefab);

    /// <summary>The row for this parent and child, or the child's row for any parent.</summary>
    public Ressymbols? GetRessymbolsByPrefab(string parent, string child) =>
        GetRessymbolsByPrefab($"{parent}_{child}") ?? GetRessymbolsByPrefab(child + "_%");

    static float ReadNumber(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : 0;
}

/// <summary>Which symbols of a figure are hidden.</summary>
public sealed partial class RessymbolvisiableListImp
{
    public override void FormatData()
    {
        foreach (var row in Rows)
            row.InitSymbolVisiable();
    }
}
