/*
 * Indexes the rows of four dungeon tables, building each dictionary on first access and keeping it
 * for later lookups. Three tables use the row's ID as the key, through RowsBy. The table of
 * objects uses the prefab's text instead and builds its index itself, so that it can accept
 * duplicates.
 */
using Engine;

namespace PallixResource;

/// <summary>The sizes of rooms.</summary>
public sealed partial class Resroguelike_sizeListImp
{
    Dictionary<int, Resroguelike_size>? byId;

    /// <summary>
    /// Callers share this one dictionary and don't get a copy, so they should only read it.
    /// </summary>
    public Dictionary<int, Resroguelike_size> DictById => byId ??= RowsBy(row => row.ID);

    public override void ClearData() => byId?.Clear();
}

/// <summary>The environments of rooms.</summary>
public sealed partial class ResroguelikeenvironmentListImp
{
    Dictionary<int, Resroguelikeenvironment>? byId;

    public Dictionary<int, Resroguelikeenvironment> DictById => byId ??= RowsBy(row => row.ID);

    public override void ClearData() => byId?.Clear();
}

/// <summary>The events in rooms.</summary>
public sealed partial class ResroguelikeeventsListImp
{
    Dictionary<int, Resroguelikeevents>? byId;

    public Dictionary<int, Resroguelikeevents> DictById => byId ??= RowsBy(row => row.ID);

    public override void ClearData() => byId?.Clear();
}

/// <summary>The objects in rooms.</summary>
public sealed partial class ResroguelikeprefabsListImp
{
    Dictionary<string, Resroguelikeprefabs>? byPrefab;

    /// <summary>If several rows have the same prefab, the first one counts.</summary>
    public Dictionary<string, Resroguelikeprefabs> DicByPrefab => byPrefab ??= ByPrefab();

    public override void ClearData() => byPrefab?.Clear();

    Dictionary<string, Resroguelikeprefabs> ByPrefab()
    {
        var found = new Dictionary<string, Resroguelikeprefabs>();
        foreach (var row in Rows)
        {
            // TryAdd keeps the earlier row and returns false for a later one. Add would throw
            // here, and the table would have no index at all.
            if (!found.TryAdd(row.Prefab, row))
                Log.Warning($"The table of dungeon objects has two rows for \"{row.Prefab}\"");
        }
        return found;
    }
}
