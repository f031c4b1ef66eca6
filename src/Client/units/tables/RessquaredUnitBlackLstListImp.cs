namespace PallixResource;

/// <summary>The templates whose units stay, however far they are from the camera.</summary>
public sealed partial class RessquaredUnitBlackLstListImp
{
    readonly HashSet<string> blackLst = [];

    public override void FormatData() => blackLst.UnionWith(Rows.Select(row => row.Prefab.Trim()));

    public bool IsInBlackLst(string prefab) => blackLst.Contains(prefab.Trim());
}
