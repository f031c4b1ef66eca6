using Game;

namespace PallixResource;

/// <summary>The roles that players choose from. Rows of the same role differ in their looks.</summary>
public sealed partial class ResmainroleinfoListImp
{
    List<List<Resmainroleinfo>> m_MainRoleList = [];

    /// <summary>The first row for a player ends the list.</summary>
    public override void FormatData()
    {
        var rows = Rows.TakeWhile(row => row.Player != 1).ToList();
        rows.ForEach(row => row.InitAvatarpartList());
        m_MainRoleList = [.. rows.GroupBy(row => row.Roleid).Select(role => role.ToList())];
        m_MainRoleList.Sort((one, other) => one == other ? 0 : SortByRoldId(one, other));
    }

    /// <returns>1 when the first one comes after the second.</returns>
    public int SortByRoldId(List<Resmainroleinfo> list1, List<Resmainroleinfo> list2) =>
        list1[0].Roleid < list2[0].Roleid ? 1 : -1;

    /// <summary>The highest role first.</summary>
    public List<List<Resmainroleinfo>> GetRoleList() => m_MainRoleList;

    public int GetRoleListSize() => m_MainRoleList.Count;
}
