using System.Numerics;
using RogueLike;
using Tovrin;

namespace Game;

/// <summary>
/// A diagram of the dungeon's floor: boxes for known rooms and for those behind their doors, connected by lines. Windows are
/// notified of each part. Positions are in hundredths of a point, from the diagram's top left.
/// </summary>
[ForScripts]
public sealed class RogueLikeMiniMapGenerator(IWorldMap map) : MiniMapGenerator(map)
{
    const string RoomPicture = "roguelike_room";
    const string UnknownRoomPicture = "roguelike_room_unknown";
    const string FramePicture = "room_frame";
    const string RoadPicture = "transverse_road";
    const string UprightRoadPicture = "vertial_road";

    // The order of the layers.
    const int MapLayer = -2;
    const int RoadLayer = -1;
    const int IconLayer = 9;
    const int RoleLayer = 10;

    // The distance between two rooms, and the size of a room, in points.
    const int RoomStepX = 83;
    const int RoomStepY = 61;
    const int RoomWidth = 52;
    const int RoomHeight = 35;

    const float FixedScale = 2.2f;

    /// <summary>The maximum distance from the player's room at which icons are shown.</summary>
    const float MaxDistance = 150 / FixedScale;

    /// <summary>The position of the floor's first room.</summary>
    static readonly GridPoint firstRoom = new(1057, 1002);

    static readonly Dictionary<RoomTypeE, string> roomTypePictures = new()
    {
        [RoomTypeE.Entry] = "roguelike_door",
        [RoomTypeE.Exit] = "roguelike_door",
        [RoomTypeE.Boss] = "roguelike_boss",
        [RoomTypeE.Shop] = "roguelike_shop",
        [RoomTypeE.Gamble] = "gamble_room",
        [RoomTypeE.Corpse] = "legacy_room",
        [RoomTypeE.Mail] = "mail_room",
    };

    /// <summary>The boxes of rooms that the player hasn't entered, by position.</summary>
    readonly OrderedDictionary<GridPoint, RogueLikeRoomIcon> roomUnknownList = [];

    /// <summary>The boxes of known rooms, by room id.</summary>
    readonly OrderedDictionary<uint, RogueLikeRoomIcon> roomIconList = [];

    /// <summary>The lines, by the position of their middle, in tenths of the distance between two rooms.</summary>
    readonly OrderedDictionary<GridPoint, RogueLikeRoadIcon> roadIconList = [];

    MiniMapIcon? playerInfo;

    /// <summary>The position of the player's room on the floor's grid, with y pointing up.</summary>
    GridPoint curRoomPos;

    public override float Rotation => 0;

    public override float Scale
    {
        get => 2.5f;
        set { }
    }

    public override float MinimapIconScale => 0.25f;

    public override float GetScale() => FixedScale;

    /// <summary>Does nothing: the diagram can't be zoomed, and the saved zoom is that of the world's map.</summary>
    public override void ValidateScale(bool anim) { }

    public override Vector2 MinimapPos => new(991 - RoomStepX * curRoomPos.x, 1046 + RoomStepY * curRoomPos.y);

    public override MiniMapIcon[] MiniMapIconList =>
    [
        .. roomIconList.Values.SelectMany(room => room.Parts), .. roomUnknownList.Values.SelectMany(room => room.Parts),
        .. roadIconList.Values, .. playerInfo == null ? [] : (MiniMapIcon[])[playerInfo],
    ];

    public override Vector2 WorldPos2MiniInt100(GridPoint position) => new Vector2(position.x, position.y) / 100;

    /// <summary>The diagram has neither a landscape nor fog.</summary>
    public override void Load() { }

    public override void PaintLayer(GROUND ground) { }

    public override void UnCoverFog(int cellX, int cellY) { }

    // Icons of the world don't belong on the diagram.
    public override void AddItemToList(IconInfo info) { }

    public override void UpdateItemFromList(int oldX, int oldZ, IconInfo info) { }

    public override void DeleteItemFromList(IconInfo info) { }

    /// <summary>Adds a room, and shows it as the player's current room.</summary>
    public void AddOneRoomIcons(rogueLike_room room)
    {
        curRoomPos = new GridPoint(room.Posx, room.Posy);
        var position = PlaceOf(room.Posx, room.Posy);
        if (!roomIconList.ContainsKey(room.Roomid))
        {
            if (roomUnknownList.Remove(position, out var unseen))
                RemoveBox(unseen);
            roomIconList[room.Roomid] = AddBox(position, RoomPicture);
            AddRoadIcons(room);
            roomIconList[room.Roomid].specialIcon = AddSpecialRoomIcon(position, (RoomTypeE)room.Roomtype);
        }
        if (playerInfo != null)
            GameEvents.LevelMsg_OnDeleteIcon.Raise(playerInfo);
        playerInfo ??= ObjectPool<MiniMapIcon>.New();
        playerInfo.SetData(position, "", MiniMapIcon.IconType.Player, RoleLayer, id: 0, npcId: 0);
        GameEvents.LevelMsg_OnAddIcon.Raise(playerInfo);
    }

    /// <summary>Shows the icons of these objects in a known room, and no others.</summary>
    public void SetRoomPrefabs(rogueLike_room room, IReadOnlyCollection<rogueLike_icon> icons)
    {
        foreach (var key in roomIconList.GetValueOrDefault(room.Roomid)?.normalIconLst.Keys.ToArray() ?? [])
        {
            if (!icons.Any(icon => new GridPoint(icon.X, icon.Z) == key))
                RemoveOneRoomPrefab(room, new rogueLike_icon { X = key.x, Z = key.y });
        }
        AddOneRoomPrefabs(room, icons);
    }

    /// <summary>Adds the icons of objects in a known room.</summary>
    public void AddOneRoomPrefabs(rogueLike_room room, IEnumerable<rogueLike_icon> icons)
    {
        if (!roomIconList.TryGetValue(room.Roomid, out var box))
            return;
        var size = DBManager.Getinstance().GetResroguelike_sizeList().DictById.GetValueOrDefault((int)room.Mapid);
        float width = WorldMapGenerator.mapScale * (size?.Width ?? 5);
        float height = WorldMapGenerator.mapScale * (size?.Height ?? 7);
        foreach (var info in icons)
        {
            var key = new GridPoint(info.X, info.Z);
            bool isNew = !box.normalIconLst.TryGetValue(key, out var icon);
            if (isNew)
                box.normalIconLst[key] = icon = ObjectPool<MiniMapIcon>.New();
            var position = new GridPoint(
                box.pos.x + (int)(info.X / 100f / width * RoomWidth * 100),
                box.pos.y - (int)(info.Z / 100f / height * RoomHeight * 100));
            icon!.SetData(position, info.Iconname, MiniMapIcon.IconType.Normal, info.Priority, id: 0, npcId: 0);
            if (isNew)
                GameEvents.LevelMsg_OnAddIcon.Raise(icon);
        }
    }

    public void RemoveOneRoomPrefab(rogueLike_room room, rogueLike_icon info)
    {
        if (!roomIconList.TryGetValue(room.Roomid, out var box) || !box.normalIconLst.Remove(new GridPoint(info.X, info.Z), out var icon))
            return;
        GameEvents.LevelMsg_OnDeleteIcon.Raise(icon);
        ObjectPool<MiniMapIcon>.Delete(icon);
    }

    /// <returns>Null for rooms without a special icon.</returns>
    public MiniMapIcon? AddSpecialRoomIcon(GridPoint position, RoomTypeE kind) =>
        roomTypePictures.TryGetValue(kind, out string? picture) ? Add<MiniMapIcon>(position, picture, IconLayer) : null;

    /// <summary>Only doors to other rooms have a line.</summary>
    public void AddRoadIcons(rogueLike_room room)
    {
        Add(room.Doordown, 0, -1);
        Add(room.Doorup, 0, 1);
        Add(room.Doorright, 1, 0);
        Add(room.Doorleft, -1, 0);

        void Add(uint door, int dx, int dy)
        {
            if ((DoorTypeE)door == DoorTypeE.Default)
                AddRoadIconFromPos(dx == 0 ? UprightRoadPicture : RoadPicture, room.Posx, room.Posy, dx, dy);
        }
    }

    /// <summary>An existing line is added again, so that it is above the new room.</summary>
    public void AddRoadIconFromPos(string picture, int x, int y, int dx, int dy)
    {
        var key = new GridPoint(10 * x + 5 * dx, 10 * y + 5 * dy);
        if (roadIconList.TryGetValue(key, out var road))
        {
            road.isNew = false;
            GameEvents.LevelMsg_OnDeleteIcon.Raise(road);
        }
        else
        {
            road = roadIconList[key] = ObjectPool<RogueLikeRoadIcon>.New();
            road.isNew = true;
            AddUnKnownRoomIcon(UnknownRoomPicture, x, y, dx, dy);
        }
        var (from, to) = (PlaceOf(x, y), PlaceOf(x + dx, y + dy));
        Show(road, new GridPoint((from.x + to.x) / 2, (from.y + to.y) / 2), picture, RoadLayer);
    }

    /// <summary>Adds a box for the unknown room behind a door.</summary>
    public void AddUnKnownRoomIcon(string picture, int x, int y, int dx, int dy)
    {
        var position = PlaceOf(x + dx, y + dy);
        if (!roomUnknownList.ContainsKey(position) && roomIconList.Values.All(room => room.pos != position))
            roomUnknownList[position] = AddBox(position, picture);
    }

    public override void Dispose()
    {
        base.Dispose();
        foreach (var room in roomIconList.Values.Concat(roomUnknownList.Values))
            ObjectPool<RogueLikeRoomIcon>.Delete(room);
        foreach (var road in roadIconList.Values)
            ObjectPool<RogueLikeRoadIcon>.Delete(road);
        roomIconList.Clear();
        roomUnknownList.Clear();
        roadIconList.Clear();
        ObjectPool<MiniMapIcon>.Delete(playerInfo);
        playerInfo = null;
    }

    protected override bool IsNear(MiniMapIcon icon, Vector3 player) =>
        Vector2.Distance(WorldPos2MiniInt100(icon.pos), WorldPos2MiniInt100(PlaceOf(curRoomPos.x, curRoomPos.y))) <= MaxDistance;

    static GridPoint PlaceOf(int x, int y) => new((firstRoom.x + RoomStepX * x) * 100, (firstRoom.y - RoomStepY * y) * 100);

    static RogueLikeRoomIcon AddBox(GridPoint position, string picture)
    {
        var box = Add<RogueLikeRoomIcon>(position, picture, MapLayer);
        box.frameIcon = Add<MiniMapIcon>(position, FramePicture, MapLayer);
        return box;
    }

    static T Add<T>(GridPoint position, string picture, int layer) where T : MiniMapIcon, new()
    {
        var icon = ObjectPool<T>.New();
        Show(icon, position, picture, layer);
        return icon;
    }

    static void Show(MiniMapIcon icon, GridPoint position, string picture, int layer)
    {
        icon.SetData(position, picture, MiniMapIcon.IconType.Normal, layer, id: 0, npcId: 0);
        icon.autoSize = false;
        GameEvents.LevelMsg_OnAddIcon.Raise(icon);
    }

    static void RemoveBox(RogueLikeRoomIcon room)
    {
        foreach (var part in room.Parts)
            GameEvents.LevelMsg_OnDeleteIcon.Raise(part);
        ObjectPool<RogueLikeRoomIcon>.Delete(room);
    }
}
