/*
 * Loads the lists of entries when the class is first used, and finds them by name or by the class
 * of their entries. Each list reads its own file first. Then the records of ground data are
 * matched to the list of grounds, and the list of materials is built from a folder. Loading reads
 * the settings of GKMapManager.Instance, so these must be available before anything here is used.
 */
namespace GKMap;

/// <summary>The lists from which authors choose entries, by name.</summary>
public static class GKMapConfigData
{
    /// <summary>The grounds that can be painted. Their indices are the values of <see cref="GROUND"/>.</summary>
    public const string Ground = "GROUND";

    public const string Buff = "Buff";
    public const string BoxItem = "BoxItem";
    /// <summary>
    /// The spelling is also the list's file name and the key under which a migrated handler keeps
    /// its id, so a change would break the link to existing data.
    /// </summary>
    public const string Enviroment = "Enviroment";

    /// <summary>The tags of dungeon rooms. Rooms of whole worlds use <see cref="RoomTag"/>.</summary>
    public const string Tag = "Tag";

    // Descriptions of whole worlds:
    public const string Room = "ROOM";
    public const string Task = "TASK";
    public const string Level = "LEVEL";
    public const string GroundLayer = "GROUND_LAYER";
    public const string GroundData = "GROUND_DATA";

    /// <summary>Filled from the files in the folder of materials.</summary>
    public const string GroundMaterial = "GROUND_MATERIAL";
    public const string Lock = "LOCKS";
    public const string Key = "KEYS";
    public const string StaticLayout = "STATIC_LAYOUT";
    public const string RoomTag = "TAGS";
    public const string NodeKind = "NODE_TYPE";
    public const string NodeConnection = "NODE_INTERNAL_CONNECTION_TYPE";

    /// <summary>
    /// Each list has its own entry class, because GetConfig returns the first match. With
    /// needPrefix, the entry "forest" of TASK is written as TASK.forest; without it, an entry of
    /// ROOM is written as "forest" in quotes.
    /// </summary>
    public static readonly IReadOnlyDictionary<string, SelectableArray> configs = Load(
        new(Ground, typeof(Selectable), needPrefix: true),
        new(Buff, typeof(SelectableBuff)),
        new(BoxItem, typeof(SelectableBoxItem)),
        new(Enviroment, typeof(SelectableEnviroment)),
        new(Tag, typeof(SelectableTag)),
        new(Room, typeof(GKMapRoomData)),
        new(Task, typeof(GKMapTaskData), needPrefix: true),
        new(Level, typeof(GKMapLevelData), needPrefix: true),
        new(GroundLayer, typeof(GROUND_LAYER), needPrefix: true),
        new(GroundData, typeof(GKMapGroundData), needPrefix: true),
        new(GroundMaterial, typeof(GROUND_MATERIAL), needPrefix: true),
        new(Lock, typeof(LOCK), needPrefix: true),
        new(Key, typeof(KEY), needPrefix: true),
        new(StaticLayout, typeof(STATIC_LAYOUT)),
        new(RoomTag, typeof(TAG)),
        new(NodeKind, typeof(NODE_TYPE), needPrefix: true),
        new(NodeConnection, typeof(NODE_INTERNAL_CONNECTION_TYPE), needPrefix: true));

    /// <summary>Returns the list for entries of a class.</summary>
    public static SelectableArray? GetConfig(Type type) => configs.Values.FirstOrDefault(list => list.type == type);

    static OrderedDictionary<string, SelectableArray> Load(params SelectableArray[] lists)
    {
        var loaded = new OrderedDictionary<string, SelectableArray>();
        foreach (var list in lists)
        {
            // An unreadable file is logged and leaves its list empty, so the other lists still
            // load.
            list.LoadData();
            loaded.Add(list.fileName, list);
        }
        // This must follow the loop, since it needs both lists. The result has one record for each
        // ground, in the order of the grounds; records whose ground is gone are dropped from
        // memory.
        loaded[GroundData].Array = [.. loaded[Ground].Array.Select(ground =>
        {
            var record = (GKMapGroundData?)loaded[GroundData].GetItem(ground.id)
                ?? new GKMapGroundData { index = ground.index, id = ground.id };
            // Replaces the ground that was read with the record by the list's own entry, so its
            // current values apply.
            record.ground = ground;
            return record;
        })];
        // The index is the place in the sorted names: a.mat and b.mat get 0 and 1, and adding a
        // file can shift those after it.
        loaded[GroundMaterial].Array =
            [.. FindMaterials().Select(static (file, index) => new GROUND_MATERIAL { index = index, id = file })];
        return loaded;
    }

    static IEnumerable<string> FindMaterials()
    {
        string folder = Path.Combine(FileHelper.RootPath, GKMapManager.Instance.Settings.TileMaterialPath);
        // Without the folder there are no materials. Ordinal sorting makes the indices independent
        // of the file system's order and the system's language.
        return !Directory.Exists(folder) ? [] : Directory.EnumerateFiles(folder).Select(file => Path.GetFileName(file))
            .Where(name => name.EndsWith(".mat", StringComparison.Ordinal)).Order(StringComparer.Ordinal);
    }
}
