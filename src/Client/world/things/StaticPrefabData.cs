namespace Game;

/// <summary>The config tables for the objects on maps, and for the files of each map.</summary>
[ForScripts]
public sealed class StaticPrefabData
{
    const string MapFolder = "map/1000/save/";

    public StaticPrefabData()
    {
        ReloadData(null);
        GameEvents.GameDataConfigRefreshed.AddListener(ReloadData);
    }

    /// <summary>The collision radius by prefab.</summary>
    public Dictionary<string, float> colliderRadius { get; } = [];

    /// <summary>One of <see cref="UnitSkinBase.ORI_TYPE"/>, by prefab.</summary>
    public Dictionary<string, int> orientation { get; } = [];

    /// <summary>The files with the ground and the objects, by map id.</summary>
    public Dictionary<int, List<string>> mapFile { get; } = [];

    /// <summary>The files with the ground and the objects, by the id of the personal world.</summary>
    public Dictionary<int, List<string>> personalMapFile { get; } = [];

    /// <summary>The prefabs whose units become transparent when they hide something.</summary>
    public HashSet<string> prefabsXrayOn { get; } = [];

    /// <summary>Reads the tables again. If rows are duplicated, the first one counts.</summary>
    public void ReloadData(GEvent? e)
    {
        Clear();
        var tables = DBManager.Getinstance();
        foreach (var row in tables.GetResprefabradiusList().Rows)
        {
            if (colliderRadius.TryAdd(row.Preafab, row.ColliderRadious))
                orientation.Add(row.Preafab, row.Orientation);
        }
        foreach (var row in tables.GetResMapFileList().Rows)
            mapFile.TryAdd(row.MapID, Files(row.Map, row.Prefab));
        foreach (var row in tables.GetRespersonalworldList().Rows)
            personalMapFile.TryAdd(row.ID, Files(row.MapNameFile, row.InitDataFile));
        foreach (var row in tables.GetResprefablist_xrayList().Rows)
            prefabsXrayOn.Add(row.Prefab);
    }

    /// <summary>Clears all tables except <see cref="prefabsXrayOn"/>.</summary>
    public void Clear()
    {
        colliderRadius.Clear();
        orientation.Clear();
        mapFile.Clear();
        personalMapFile.Clear();
    }

    /// <summary>The packed file of the ground ends with ".bytes", whatever extension it has in the table.</summary>
    static List<string> Files(string ground, string objects) => [$"{MapFolder}{ground.Split('.')[0]}.bytes", MapFolder + objects];
}
