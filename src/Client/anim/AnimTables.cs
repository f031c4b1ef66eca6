using System.Globalization;
using System.Numerics;
using Engine;
using Game;

namespace PallixResource;

/// <summary>How units of a template look when nothing else was said. A template may have several rows.</summary>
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

    /// <summary>All that is loaded for a template, and its last row.</summary>
    public sealed class AnimAsset
    {
        public List<string> AnimAssets = [];
        public required ResanimAsset_default RawData;
    }
}

/// <summary>The parts that players are dressed in.</summary>
public sealed partial class ResavatarpartListImp
{
    /// <summary>By the numbers that a player's icon is written with.</summary>
    public readonly Dictionary<int, Resavatarpart> ID2Dict = [];

    // By the part's slot, 1 to 5, and the sex.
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
                Log.Error("重复的ID，需要检查");
            ID2Dict[row.UID] = row;
        }
        var parts = Rows.OrderBy(row => row.ID).ToLookup(row => (row.Part, IsMale: row.Sex == 0));
        (m_Hair_MaleList, m_Hair_FeMaleList) = OfSlot(1);
        (m_Face_MaleList, m_Face_FeMaleList) = OfSlot(2);
        (m_Facial_MaleList, m_Facial_FeMaleList) = OfSlot(3);
        (m_Makeup_MaleList, m_Makeup_FeMaleList) = OfSlot(4);
        (m_Moustache_MaleList, m_Moustache_FeMaleList) = OfSlot(5);

        (List<Resavatarpart>, List<Resavatarpart>) OfSlot(int slot) => ([.. parts[(slot, true)]], [.. parts[(slot, false)]]);
    }

    /// <exception cref="KeyNotFoundException">No part has that number.</exception>
    public Resavatarpart GetItemByUID(int UID) => ID2Dict[UID];

    /// <summary>What a role can wear in a slot.</summary>
    /// <param name="sex">0 is any.</param>
    public List<Resavatarpart> GetPart(int modID, int sex, int part) =>
    [
        .. Rows.Where(row => row.Part == part)
            .Where(row => row.Templateid == modID || row.Templateid == 0)
            .Where(row => sex == 0 || row.Sex == sex),
    ];
}

/// <summary>The roles that players choose from. Rows of the same role differ in their looks.</summary>
public sealed partial class ResmainroleinfoListImp
{
    List<List<Resmainroleinfo>> roles = [];

    /// <summary>The first row for a player ends the list.</summary>
    public override void FormatData()
    {
        var rows = Rows.TakeWhile(row => row.Player != 1).ToList();
        rows.ForEach(row => row.InitAvatarpartList());
        roles = [.. rows.GroupBy(row => row.Roleid).Select(role => role.ToList())];
        roles.Sort((one, other) => one == other ? 0 : SortByRoldId(one, other));
    }

    /// <returns>1 when the first one comes after the second.</returns>
    public int SortByRoldId(List<Resmainroleinfo> list1, List<Resmainroleinfo> list2) =>
        list1[0].Roleid < list2[0].Roleid ? 1 : -1;

    /// <summary>The highest role first.</summary>
    public List<List<Resmainroleinfo>> GetRoleList() => roles;

    public int GetRoleListSize() => roles.Count;
}

/// <summary>Which symbol of a unit something follows that is attached to it.</summary>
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

    /// <summary>The row of both, or that of the child under any parent.</summary>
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
