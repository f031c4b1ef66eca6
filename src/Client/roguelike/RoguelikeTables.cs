using Engine;

namespace PallixResource;

/// <summary>How large the rooms are.</summary>
public sealed partial class Resroguelike_sizeListImp
{
    Dictionary<int, Resroguelike_size>? mDictById;

    public Dictionary<int, Resroguelike_size> DictById => mDictById ??= RowsBy(row => row.ID);

    public override void ClearData() => mDictById?.Clear();
}

/// <summary>What rooms look like.</summary>
public sealed partial class ResroguelikeenvironmentListImp
{
    Dictionary<int, Resroguelikeenvironment>? mDictById;

    public Dictionary<int, Resroguelikeenvironment> DictById => mDictById ??= RowsBy(row => row.ID);

    public override void ClearData() => mDictById?.Clear();
}

/// <summary>What can happen in a room.</summary>
public sealed partial class ResroguelikeeventsListImp
{
    Dictionary<int, Resroguelikeevents>? mDictById;

    public Dictionary<int, Resroguelikeevents> DictById => mDictById ??= RowsBy(row => row.ID);

    public override void ClearData() => mDictById?.Clear();
}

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
