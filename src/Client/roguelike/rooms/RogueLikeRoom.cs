using System.Numerics;
using Engine;
using Engine.Scenes;
using RogueLike;
using Tovrin;

namespace Game;

/// <summary>The room that the player is in. The same object becomes the next one.</summary>
[ForScripts]
public class RogueLikeRoom(RogueLikeWorldMap map)
{
    public const uint EntryTemplate = 8;
    public const uint ShopTemplate = 6;

    const int WALLSTYLECOUNT = 3;

    // Of a room that the table of sizes doesn't know.
    const float UnknownWidth = 5;
    const float UnknownHeight = 7;

    uint roomTypeId;

    /// <summary>The number of its template. Setting it sets the size too.</summary>
    public uint RoomMapID
    {
        get => roomTypeId;
        set
        {
            if (value == roomTypeId && Width > 0)
                return;
            roomTypeId = value;
            (Width, Height) = DBManager.Getinstance().GetResroguelike_sizeList().DictById.GetValueOrDefault((int)value) is { } size
                ? (size.Width * WorldMapGenerator.mapScale, size.Height * WorldMapGenerator.mapScale)
                : (UnknownWidth, UnknownHeight);
        }
    }

    public uint RoomId { get; private set; }

    public RoomTypeE RoomType { get; private set; }

    /// <summary>In units of the world.</summary>
    public float Width { get; private set; }

    public float Height { get; private set; }

    /// <summary>A wall counts as a door, too.</summary>
    public OrderedDictionary<DirTypeE, IRogueLikeDoor> doorDict { get; } = [];

    /// <summary>What it looks like.</summary>
    public SceneObject? RoomPrefab { get; set; }

    /// <summary>What is to be done there, as the table of aims has it.</summary>
    public uint aimID { get; private set; }

    public bool AimFinish { get; private set; }

    /// <summary>How many must fall; 0 as long as the server hasn't told.</summary>
    public int AimTotal { get; private set; }

    public int AimNow { get; private set; }

    /// <summary>What is remembered of it.</summary>
    public RogueLikeRoomData CurData => map.DataOf(RoomId);

    /// <summary>The server tells where the player is now.</summary>
    public void RefreshRoomData(Server_Roguelike_AimID notice)
    {
        var room = notice.Room;
        aimID = room.Aimid;
        RoomMapID = room.Mapid;
        RoomId = room.Roomid;
        RoomType = (RoomTypeE)room.Roomtype;
        SetRoomStyle();
        DoorInit(DirTypeE.up, (DoorTypeE)room.Doorup);
        DoorInit(DirTypeE.down, (DoorTypeE)room.Doordown);
        DoorInit(DirTypeE.left, (DoorTypeE)room.Doorleft);
        DoorInit(DirTypeE.right, (DoorTypeE)room.Doorright);
        foreach (var next in notice.NextRoom)
        {
            if (!doorDict.TryGetValue((DirTypeE)next.Doordir, out var door))
                Log.Warning($"Room {RoomId} has a neighbour at no side of it ({next.Doordir})");
            else if (door.DoorType == DoorTypeE.Default)
                door.BehindRoomType = (RoomTypeE)next.Roomtype;
        }
        AimFinish = room.Roomfinish;
        AimTotal = AimNow = 0;
        GameEvents.Roguelike_Aim_Changed.Raise();
        GameEvents.Roguelike_On_Room_Enter.Raise();
        if (!AimFinish && !CurData.arrived)
            GameEvents.Roguelike_Full_Tips.Raise(notice.Envlist);
        CurData.arrived = true;
    }

    /// <summary>The server has opened or closed doors, or counts who has fallen.</summary>
    public void SetDoorState(Server_Roguelike_AimID_Door_Status notice)
    {
        if (doorDict.Count == 0)
        {
            Log.Warning("Doors of no room are open or closed");
            return;
        }
        SetDoorOpen(DirTypeE.up, notice.Doorup);
        SetDoorOpen(DirTypeE.down, notice.Doordown);
        SetDoorOpen(DirTypeE.left, notice.Doorleft);
        SetDoorOpen(DirTypeE.right, notice.Doorright);
        if (notice.Roomfinish && !AimFinish && RoomType == RoomTypeE.Boss)
            GameEvents.Roguelike_OnLevelClear.Raise();
        AimFinish = notice.Roomfinish;
        CountAim((int)notice.NeedKill);
        GameEvents.Roguelike_Aim_Changed.Raise();
    }

    /// <summary>Shows what belongs to a door of that kind, and hides what belongs to the others.</summary>
    public void SetDoorType(DirTypeE side, DoorTypeE kind)
    {
        if (RoomPrefab is not { Transform: { } parts })
            return;
        Show(parts.FindTree($"door_inout_{side}"), kind == DoorTypeE.InOut);
        Show(parts.FindTree($"door_{side}"), kind == DoorTypeE.Default);
        Show(parts.FindTree("wall")?.FindTree(side.ToString()), kind == DoorTypeE.None);
        if (RoomType == RoomTypeE.Normol)
            Show(parts.FindTree($"totem_{CurData.roomStyle}")?.FindTree(side.ToString()), kind == DoorTypeE.None);
    }

    /// <summary>Whether a place lies on the room's floor.</summary>
    public bool IsPassable(Vector3 place)
    {
        var way = place - map.RoomOffset;
        return Math.Abs(way.X) <= Width / 2 && Math.Abs(way.Z) <= Height / 2;
    }

    /// <summary>The player is on his way to another room: nothing here answers him any more.</summary>
    public void Settle()
    {
        foreach (var door in doorDict.Values)
            door.Settle();
    }

    public virtual void Update()
    {
        foreach (var door in doorDict.Values)
            door.Update();
    }

    public virtual void Destroy() => doorDict.Clear();

    void SetDoorOpen(DirTypeE side, bool open) => doorDict[side].IsOpen = CurData.doorDefaultOpen[side] = open;

    /// <summary>The server tells how many are left. More may come meanwhile; who has fallen still counts.</summary>
    void CountAim(int left)
    {
        if (AimTotal == 0)
            AimTotal = left;
        else if (AimNow > AimTotal - left)
            AimTotal = AimNow + left;
        else
            AimNow = AimTotal - left;
    }

    /// <summary>An ordinary room is adorned in one of a few ways, and stays so. Others have nothing of that in their doors.</summary>
    void SetRoomStyle()
    {
        if (RoomType == RoomTypeE.Normol && RoomMapID != ShopTemplate && CurData.roomStyle == RogueLikeRoomData.NoStyle)
            CurData.roomStyle = Dice.Range(0, WALLSTYLECOUNT);
        for (int style = 0; style < WALLSTYLECOUNT; style++)
            Show(RoomPrefab?.Transform.FindTree($"totem_{style}"), style == CurData.roomStyle);
    }

    void DoorInit(DirTypeE side, DoorTypeE kind)
    {
        if (doorDict.Remove(side, out var last))
            map.Pools.DoorPool.Push(last);
        if (kind > DoorTypeE.InOut)
            Log.Warning($"Room {RoomId} has an unknown door {side} ({kind}), which stays a wall");
        IRogueLikeDoor door = kind switch
        {
            DoorTypeE.Default => map.Pools.DoorPool.Pop<RogueLikeDoorDefault>(),
            DoorTypeE.InOut => map.Pools.DoorPool.Pop<RogueLikeDoorInOut>(),
            _ => map.Pools.DoorPool.Pop<RogueLikeDoorNone>(),
        };
        door.DataInit(map, side);
        doorDict[side] = door;
    }

    static void Show(Transform? part, bool shown)
    {
        if (part != null)
            part.Object.Active = shown;
    }
}
