using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>A room with the ground and objects of one of the game's maps.</summary>
/// <param name="map">The path of the map's files without their extensions.</param>
/// <param name="width">The width of the land.</param>
public abstract class RLRoomBase(string map, float width) : PlainRoom
{
    /// <summary>The ids of the room's tags.</summary>
    [ExportClient, ExportServer]
    public List<string> Tag = [];

    [ExportClient, ExportServer]
    public List<string> GroundTag = [];

    /// <summary>The name of the layout that the room always contains.</summary>
    [ExportClient, ExportServer]
    public string StaticLayout = "";

    /// <summary>The file with the objects, in the same folder as the ground. Empty for the map's own file.</summary>
    [ExportClient, ExportServer]
    public string Prefabs = "";

    public string PrefabPath
    {
        get => Prefabs.Length > 0 ? map[..(map.LastIndexOf('/') + 1)] + Prefabs : map + ".json";
        set => Prefabs = value[(value.LastIndexOf('/') + 1)..];
    }

    public override float Width => width;

    public IEnumerable<Selectable> Tags => Find(Tag);

    public IEnumerable<Selectable> GroundTags => Find(GroundTag);

    public override SceneObject? ShowTerrain()
    {
        var terrain = new SceneObject("Terrain");
        var ground = BigWorldMap.CreateBigWorld(terrain, GKMapManager.Instance.Settings.DefaultBigWorldConfig.Clone());
        (ground.binaryMap, ground.jsonMap) = (map + ".bytes", PrefabPath);
        ground.DeserializeData();
        return terrain;
    }

    static IEnumerable<Selectable> Find(List<string> tags) =>
        tags.Select(GKMapConfigData.configs[GKMapConfigData.Tag].GetItem).OfType<Selectable>();
}

[TypeTree("Small glade", "English"), TypeTree("小", "Chinese")]
[Description("这是一个房间样式模板", "Chinese"), Description("This is a room style template", "English")]
public sealed class Room_1() : RLRoomBase("map/1000/save/room_s", 32);

[TypeTree("Glade", "English"), TypeTree("中", "Chinese")]
[Description("这是一个房间样式模板", "Chinese"), Description("This is a room style template", "English")]
public sealed class Room_2() : RLRoomBase("map/1000/save/room_m", 64);

[TypeTree("Large glade", "English"), TypeTree("大", "Chinese")]
[Description("这是一个房间样式模板", "Chinese"), Description("This is a room style template", "English")]
public sealed class Room_3() : RLRoomBase("map/1000/save/room_l", 96);
