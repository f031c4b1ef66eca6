namespace Game;

/// <summary>What the config tables say about things that stand on maps, and which files each map has.</summary>
[ForScripts]
public sealed class StaticPrefabData
{
    const string MapFolder = "map/1000/save/";

    public StaticPrefabData()
    {
        ReloadData(null);
        GameEvents.GameDataConfigRefreshed.AddListener(ReloadData);
    }

    /// <summary>How far things keep others away, by their templates.</summary>
    public Dictionary<string, float> colliderRadius { get; } = [];

    /// <summary>One of <see cref="UnitSkinBase.ORI_TYPE"/>, by template.</summary>
    public Dictionary<string, int> orientation { get; } = [];

    /// <summary>By the map's number: the file of its ground, and that of what stands on it.</summary>
    public Dictionary<int, List<string>> mapFile { get; } = [];

    /// <summary>The same by the number of a personal world.</summary>
    public Dictionary<int, List<string>> personalMapFile { get; } = [];

    /// <summary>Templates whose units show what is behind them.</summary>
    public HashSet<string> prefabsXrayOn { get; } = [];

    /// <summary>Reads the tables anew. Of rows that say the same thing twice the first one counts.</summary>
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

    /// <summary>Those that show what is behind them stay so.</summary>
    public void Clear()
    {
        colliderRadius.Clear();
        orientation.Clear();
        mapFile.Clear();
        personalMapFile.Clear();
    }

    /// <summary>Whatever ending a table gives the ground's file, it was packed with this one.</summary>
    static List<string> Files(string ground, string things) => [$"{MapFolder}{ground.Split('.')[0]}.bytes", MapFolder + things];
}
