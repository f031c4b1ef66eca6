namespace PallixResource;

/// <summary>The roles that players choose from. Rows of the same role differ in their looks.</summary>
public sealed partial class ResmainroleinfoListImp
{
    List<List<Resmainroleinfo>> m_MainRoleList = [];

    /// <summary>The first row for a player ends the list.</summary>
    public override void FormatData() => m_MainRoleList =
    [
        .. Rows.TakeWhile(row => row.Player != 1).GroupBy(row => row.Roleid).OrderByDescending(role => role.Key)
            .Select(role => role.ToList()),
    ];

    /// <summary>The highest role first.</summary>
    public List<List<Resmainroleinfo>> GetRoleList() => m_MainRoleList;

    public int GetRoleListSize() => m_MainRoleList.Count;
}
