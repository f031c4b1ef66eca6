using Engine;

namespace PallixResource;

/// <summary>What can stand in a room.</summary>
public sealed partial class ResroguelikeprefabsListImp
{
    Dictionary<string, Resroguelikeprefabs>? mDicByPrefab;

    /// <summary>Of several with the same name the first one counts.</summary>
    public Dictionary<string, Resroguelikeprefabs> DicByPrefab => mDicByPrefab ??= ByPrefab();

    public override void ClearData() => mDicByPrefab?.Clear();

    Dictionary<string, Resroguelikeprefabs> ByPrefab()
    {
        var found = new Dictionary<string, Resroguelikeprefabs>();
        foreach (var row in Rows)
        {
            if (!found.TryAdd(row.Prefab, row))
                Log.Warning($"Two rows are about \"{row.Prefab}\" in the dungeon");
        }
        return found;
    }
}
