using System.Numerics;
using Engine;
using Engine.Scenes;
using RogueLike;
using Tovrin;

namespace Game;

/// <summary>A door to the next room. When the player walks into the open door, the client requests that room.</summary>
[ForScripts]
public class RogueLikeDoorDefault : IRogueLikeDoor
{
    // The size along the wall and across.
    const float SizeW = 4;
    const float SizeH = 1;

    /// <summary>For this many seconds after an arrival, the door ignores the player.</summary>
    const float TimeToSettle = 1;
    /// <summary>The client requests the next room this many seconds after the player has walked into the door.</summary>
    const float TimeToEnter = 0.5f;

    bool isOpen;
    bool isInDoor;

    /// <summary>Seconds since the arrival, up to <see cref="TimeToSettle"/>.</summary>
    float limitTime;

    public virtual DoorTypeE DoorType => DoorTypeE.Default;

    public DirTypeE DirType { get; private set; }

    public RoomTypeE BehindRoomType { get; set; }

    public bool IsOpen
    {
        get => isOpen;
        set
        {
            if (isOpen == value)
                return;
            isOpen = value;
            SetDoorOpen(value);
        }
    }

    public bool IsInDoor
    {
        get => isInDoor;
        private set
        {
            if (isInDoor == value)
                return;
            isInDoor = value;
            if (value)
                OnEnterDoor();
        }
    }

    public RogueLikeWorldMap WorldMap { get; private set; } = null!;

    public RogueLikeRoom Parent => WorldMap.CurRoom;

    public float Width => IsAlongX ? SizeW : SizeH;

    public float Height => IsAlongX ? SizeH : SizeW;

    public Vector3 CenterPos => WorldMap.RoomOffset + DirType switch
    {
        DirTypeE.up => new Vector3(0, 0, Parent.Height / 2),
        DirTypeE.down => new Vector3(0, 0, -Parent.Height / 2),
        DirTypeE.left => new Vector3(-Parent.Width / 2, 0, 0),
        _ => new Vector3(Parent.Width / 2, 0, 0),
    };

    bool IsAlongX => DirType is DirTypeE.up or DirTypeE.down;

    /// <summary>Null if the room's template has no moving part.</summary>
    protected AnimationController? DoorAnimContr { get; private set; }

    public virtual void DataInit(RogueLikeWorldMap map, DirTypeE side)
    {
        (WorldMap, DirType, BehindRoomType) = (map, side, RoomTypeE.Normol);
        Settle();
        Parent.SetDoorType(side, DoorType);
        DoorAnimContr = FindMovingPart()?.Object.Get<AnimationController>();
        if (DoorAnimContr == null)
            Log.Warning($"The {DoorType} door {side} of the room template {Parent.RoomMapID} has no animation");
        isOpen = Parent.CurData.doorDefaultOpen.GetValueOrDefault(side);
        DoorAnimContr?.Play(isOpen ? "Open" : "Closed");
    }

    /// <summary>New arrivals count as standing in the door, so they must leave it before they can go back.</summary>
    public void Settle() => (isInDoor, limitTime) = (true, 0);

    public virtual void Update()
    {
        if (limitTime < TimeToSettle)
            limitTime += Clock.FrameTime;
        else if (isOpen && GameApp.Instance.UnitManager.PlayerPosition is { } player)
            IsInDoor = GetInDoor(player);
    }

    public bool GetInDoor(Vector3 position)
    {
        var offset = position - CenterPos;
        return Math.Abs(offset.X) <= Width / 2 && Math.Abs(offset.Z) <= Height / 2;
    }

    protected virtual Transform? FindMovingPart() => Parent.RoomPrefab?.Transform.FindTree($"door_{DirType}")?.FindTree("root");

    protected virtual void SetDoorOpen(bool open)
    {
        DoorAnimContr?.SetTrigger(open ? "Open" : "Close");
        (open ? GameEvents.Roguelike_On_Door_Open : GameEvents.Roguelike_On_Door_Close).Raise(this);
    }

    protected virtual void OnEnterDoor()
    {
        WorldMap.Timer.AddTimer(TimeToEnter, static (door, _) => ((RogueLikeDoorDefault)door!).SendEnterDoorMsg(), this, param2: null);
        GameEvents.Roguelike_On_Door_Enter.Raise(this);
    }

    void SendEnterDoorMsg() =>
        GNetUtil.SendNetMessage(new Client_Roguelike_EnterDoor { Door = (uint)DirType }, GGameTcpConnect.Name);
}
