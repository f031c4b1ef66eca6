namespace PallixResource;

/// <summary>What can stand in a room.</summary>
public sealed partial class ResroguelikeprefabsListImp
{
    Dictionary<string, Resroguelikeprefabs>? mDicByPrefab;

    public Dictionary<string, Resroguelikeprefabs> DicByPrefab => mDicByPrefab ??= RowsBy(row => row.Prefab);

    public override void ClearData() => mDicByPrefab?.Clear();
}
