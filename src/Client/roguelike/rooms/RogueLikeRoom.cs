using System.Numerics;
using Engine;
using Engine.Scenes;
using RogueLike;
using Tovrin;

namespace Game;

/// <summary>The player's current room. The same object is reused for the next one.</summary>
[ForScripts]
public class RogueLikeRoom(RogueLikeWorldMap map)
{
    public const uint EntryTemplate = 8;
    public const uint ShopTemplate = 6;

    const int WALLSTYLECOUNT = 3;

    // For rooms that are missing in the table of sizes.
    const float UnknownWidth = 5;
    const float UnknownHeight = 7;

    uint templateId;

    /// <summary>The id of the template. Setting it also sets the size.</summary>
    public uint RoomMapID
    {
        get => templateId;
        set
        {
            if (value == templateId && Width > 0)
                return;
            templateId = value;
            (Width, Height) = DBManager.Getinstance().GetResroguelike_sizeList().DictById.GetValueOrDefault((int)value) is { } size
                ? (size.Width * WorldMapGenerator.mapScale, size.Height * WorldMapGenerator.mapScale)
                : (UnknownWidth, UnknownHeight);
        }
    }

    public uint RoomId { get; private set; }

    public RoomTypeE RoomType { get; private set; }

    /// <summary>In world units.</summary>
    public float Width { get; set; }

    public float Height { get; set; }

    /// <summary>Contains all four sides. Walls count as doors too.</summary>
    public OrderedDictionary<DirTypeE, IRogueLikeDoor> doorDict { get; } = [];

    /// <summary>The room's object in the scene.</summary>
    public SceneObject? RoomPrefab { get; set; }

    /// <summary>The room's task, as an id in the config table.</summary>
    public uint aimID { get; private set; }

    public bool AimFinish { get; set; }

    /// <summary>How many enemies must be defeated; 0 until the server has sent the number.</summary>
    public int AimTotal { get; set; }

    public int AimNow { get; set; }

    /// <summary>What the client remembers of the room.</summary>
    public RogueLikeRoomData CurData => map.DataOf(RoomId);

    /// <summary>Called when the player enters a room.</summary>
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
                Log.Warning($"The server sent a neighbour of room {RoomId} on an unknown side ({next.Doordir})");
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

    /// <summary>Called when doors open or close, and when enemies are defeated.</summary>
    public void SetDoorState(Server_Roguelike_AimID_Door_Status notice)
    {
        if (doorDict.Count == 0)
        {
            Log.Warning("The server sent the state of doors before the player entered a room");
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

    /// <summary>Shows the parts for this type of door, and hides the others.</summary>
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

    /// <summary>Whether a position is on the room's floor.</summary>
    public bool IsPassable(Vector3 position)
    {
        var offset = position - map.RoomOffset;
        return Math.Abs(offset.X) <= Width / 2 && Math.Abs(offset.Z) <= Height / 2;
    }

    /// <summary>Called when the player leaves. The doors then ignore the player for a moment.</summary>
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

    /// <summary>The server only sends how many enemies are left. If new ones appear, AimTotal grows, and AimNow stays the same.</summary>
    void CountAim(int left)
    {
        if (AimTotal == 0)
            AimTotal = left;
        else if (AimNow > AimTotal - left)
            AimTotal = AimNow + left;
        else
            AimNow = AimTotal - left;
    }

    /// <summary>Gives an ordinary room a random decoration, which it keeps. Other rooms have none.</summary>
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
