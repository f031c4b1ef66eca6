using Game;

namespace GKMap;

/// <summary>The lists from which makers choose, by their names.</summary>
public static class GKMapConfigData
{
    /// <summary>The grounds that can be painted; their numbers are the game's own.</summary>
    public const string Ground = "GROUND";

    public const string Buff = "Buff";
    public const string BoxItem = "BoxItem";
    public const string Enviroment = "Enviroment";

    /// <summary>What can be said of rooms.</summary>
    public const string Tag = "Tag";

    // What whole worlds are described with.
    public const string Room = "ROOM";
    public const string Task = "TASK";
    public const string Level = "LEVEL";
    public const string GroundLayer = "GROUND_LAYER";
    public const string GroundData = "GROUND_DATA";

    /// <summary>The files in the folder of materials.</summary>
    public const string GroundMaterial = "GROUND_MATERIAL";
    public const string Lock = "LOCKS";
    public const string Key = "KEYS";
    public const string StaticLayout = "STATIC_LAYOUT";
    public const string RoomTag = "TAGS";
    public const string NodeKind = "NODE_TYPE";
    public const string NodeConnection = "NODE_INTERNAL_CONNECTION_TYPE";

    public static readonly IReadOnlyDictionary<string, SelectableArray> configs = Load(
        new(Ground, typeof(Selectable)),
        new(Buff, typeof(SelectableBuff)),
        new(BoxItem, typeof(SelectableBoxItem)),
        new(Enviroment, typeof(SelectableEnviroment)),
        new(Tag, typeof(SelectableTag)),
        new(Room, typeof(GKMapRoomData)),
        new(Task, typeof(GKMapTaskData)),
        new(Level, typeof(GKMapLevelData)),
        new(GroundLayer, typeof(Selectable)),
        new(GroundData, typeof(GKMapGroundData)),
        new(GroundMaterial, typeof(Selectable)),
        new(Lock, typeof(Selectable)),
        new(Key, typeof(Selectable)),
        new(StaticLayout, typeof(Selectable)),
        new(RoomTag, typeof(Selectable)),
        new(NodeKind, typeof(Selectable)),
        new(NodeConnection, typeof(Selectable)));

    static OrderedDictionary<string, SelectableArray> Load(params SelectableArray[] lists)
    {
        var loaded = new OrderedDictionary<string, SelectableArray>();
        foreach (var list in lists)
        {
            list.LoadData();
            loaded.Add(list.fileName, list);
        }
        loaded[GroundData].Complete(loaded[Ground], static ground => new GKMapGroundData { index = ground.index, id = ground.id, ground = ground });
        loaded[GroundMaterial].Fill(FindMaterials());
        return loaded;
    }

    static IEnumerable<string> FindMaterials()
    {
        string folder = Path.Combine(FileHelper.RootPath, GKMapManager.Instance.Settings.TileMaterialPath);
        return !Directory.Exists(folder) ? [] : Directory.EnumerateFiles(folder).Select(file => Path.GetFileName(file))
            .Where(name => name.EndsWith(".mat", StringComparison.Ordinal)).Order(StringComparer.Ordinal);
    }
}
