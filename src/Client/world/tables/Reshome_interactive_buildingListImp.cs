namespace PallixResource;

/// <summary>The buildings that one can sit in.</summary>
public sealed partial class Reshome_interactive_buildingListImp
{
    public Dictionary<string, Reshome_interactive_building> HomeInterActiveBuildDic = [];

    public override void FormatData() => HomeInterActiveBuildDic = RowsBy(row => row.Prefab);
}
