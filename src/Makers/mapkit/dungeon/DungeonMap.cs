using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>A random dungeon. Only one of its rooms is visible at a time, and its doors lead to the others.</summary>
public sealed class DungeonMap : GKMapMapBase
{
    /// <summary>How close to a door the player has to be to go through it.</summary>
    const float DoorTriggerTolerance = 1;
    const int None = -1;

    public static readonly PluginClasses<DungeonRoom> styles = new();

    /// <summary>The offsets of doors from the middle of a room of width 1, by <see cref="DirType"/>. The camera looks along -Z.</summary>
    static readonly Vector3[] doorOffsets = [new(0, 0, -0.5f), new(-0.5f, 0, 0), new(0, 0, 0.5f), new(0.5f, 0, 0)];

    public DungeonMapConfig dungeonConfig = GKMapManager.Instance.Settings.DefaultDungeonConfig.Clone();

    /// <summary>The saved rooms, one JSON text each.</summary>
    public string[] roomsData = [];

    /// <summary>
    /// The room that the player has just left. The door to it doesn't open until the player has stepped away from that door.
    /// </summary>
    int lastRoom = None;

    /// <summary>All rooms by id, from 1. The first is the entrance.</summary>
    [ExportClient, ExportServer]
    public List<DungeonRoom> RoomLst { get; private set; } = [];

    /// <summary>The entrance's position in the grid.</summary>
    [ExportClient, ExportServer]
    public Vector2 initalPos => RoomLst.FirstOrDefault()?.position ?? default;

    /// <summary>The room after the entrance.</summary>
    [ExportClient, ExportServer]
    public int startRoomId => RoomLst.ElementAtOrDefault(1)?.rlid ?? 0;

    [ExportClient, ExportServer]
    public int bossRoomId => RoomLst.Find(room => room.roomType == DungeonRoomType.Boss)?.rlid ?? 0;

    /// <summary>The visible room, or the next to be shown.</summary>
    public DungeonRoom? SelectRoom { get; set; }

    public override int CurRoomId => SelectRoom?.rlid ?? 0;

    /// <summary>Replaces the dungeon by a new one. If none can be generated, an error is logged and the old one stays.</summary>
    public override void Generate()
    {
        if (!styles.Contains(dungeonConfig.roomStyle) || new DungeonPlan(dungeonConfig).Make() is not { } plan)
        {
            Log.Error("地图生成失败"); // the map can't be generated
            return;
        }
        var rooms = new List<DungeonRoom>();
        foreach (var cell in plan)
        {
            var room = styles.Create(dungeonConfig.roomStyle);
            (room.rlid, room.position, room.size) = (cell.rlid, cell.position, cell.size);
            (room.roomType, room.depth, room.neighbours) = (cell.roomType, cell.depth, cell.neighbours);
            rooms.Add(room);
        }
        ReplaceRooms(rooms);
        rooms.ForEach(static room => room.Init());
    }

    public override SceneObject? ShowMap()
    {
        foreach (var other in RoomLst)
            other.Object.Active = false;
        SelectRoom ??= RoomLst.FirstOrDefault();
        if (SelectRoom is not { } room)
            return null;
        room.Doors = [];
        GK.DestroyAllChildren(room.Transform);
        if (room.ShowRoom() is not { } view)
            return null;
        view.Transform.SetParent(room.Transform);
        room.ShowTerrain()?.Transform.SetParent(room.Transform);
        room.Doors = new SceneObject?[doorOffsets.Length];
        for (int i = 0; i < room.Doors.Length; i++)
        {
            if (room.neighbours[i] == 0)
                continue;
            var door = room.Doors[i] = room.ShowDoor((DirType)i, doorOffsets[i]);
            door.Transform.SetParent(room.Transform);
        }
        room.Object.Active = true;
        GKMapManager.Instance.ResourceManager.KillAllRes();
        GKMapManager.Instance.ModuleManager.SetRoom(room.rlid);
        return room.Object;
    }

    /// <summary>The index of the door at a position, or -1.</summary>
    public int NextRoom(Vector3 playerPos)
    {
        var doors = SelectRoom?.Doors ?? [];
        for (int i = 0; i < doors.Length; i++)
        {
            if (doors[i] is not { } door)
                continue;
            var distance = Vector3.Abs(playerPos - door.Transform.Position);
            var extent = ExtentOf(door);
            if (distance.X <= extent.X && distance.Y <= extent.Y && distance.Z <= extent.Z)
                return i;
        }
        return None;
    }

    public override void PrepareStart()
    {
        SelectRoom = RoomLst.FirstOrDefault();
        lastRoom = None;
    }

    /// <summary>Keeps the saved rooms if the scene has none: the saved ones may be damaged, but still repairable.</summary>
    public override void SerializeData()
    {
        if (RoomLst.Count == 0)
            return;
        var modules = GKMapManager.Instance.ModuleManager.Modules.ToLookup(module => module.roomId, module => module.id);
        foreach (var room in RoomLst)
            room.modules = [.. modules[room.rlid]];
        roomsData = [.. RoomLst.Select(room => SavedObject.Write(room))];
    }

    /// <summary>Creates the saved rooms. If one of them is damaged, an error is logged and nothing changes.</summary>
    public override void DeserializeData()
    {
        if (roomsData.Length == 0)
            return;
        try
        {
            ReplaceRooms([.. roomsData.Select(ReadRoom)]);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException)
        {
            Log.Error($"The dungeon \"{dataName}\" can't be loaded", e);
        }
    }

    public override void SetValue(GKMapMapBase map_)
    {
        var from = (DungeonMap)map_;
        (dungeonConfig, roomsData, SelectRoom) = (from.dungeonConfig, from.roomsData, null);
        base.SetValue(map_);
    }

    protected override void OnFrame()
    {
        if (!EditorState.IsPlaying || SelectRoom is not { } room || Player is not { Alive: true })
            return;
        int door = NextRoom(Player.Transform.Position);
        if (door == None)
            lastRoom = None;
        else if (room.neighbours[door] != lastRoom)
            EnterRoom(room, door);
    }

    /// <summary>The distance from the middle of a door at which it opens, along each axis of the world.</summary>
    static Vector3 ExtentOf(SceneObject door) =>
        Vector3.Abs(door.Transform.DirectionToWorld(door.Transform.Scale)) / 2 + new Vector3(DoorTriggerTolerance);

    void EnterRoom(DungeonRoom from, int door)
    {
        lastRoom = from.rlid;
        SelectRoom = RoomLst[from.neighbours[door] - 1];
        ShowMap();
        if (SelectRoom.Doors.ElementAtOrDefault(DungeonRoom.Opposite(door)) is not { } back)
            return;

        // Put the player beside the door that leads back, inside the room.
        var position = back.Transform.Position;
        var inwards = ExtentOf(back) * new Vector3(Math.Sign(position.X), 0, Math.Sign(position.Z));
        ShowPlayer((position - inwards) with { Y = PERSON_INIT_OFFSET });
    }

    DungeonRoom ReadRoom(string text, int index)
    {
        var room = styles.Create(dungeonConfig.roomStyle);
        SavedObject.Read(text, room);
        if (room.rlid != index + 1 || room.neighbours.Length != doorOffsets.Length
            || room.neighbours.Any(id => id < 0 || id > roomsData.Length))
            throw new JsonException($"Room {room.rlid} has the wrong id or invalid neighbours");
        return room;
    }

    void ReplaceRooms(List<DungeonRoom> rooms)
    {
        SelectRoom = null;
        GK.DestroyAllChildren(MapRoot);
        RoomLst = rooms;
        foreach (var room in rooms)
            new SceneObject($"room {room.rlid}", MapRoot) { Active = false }.Add(room);
    }
}
