using System.Numerics;
using RogueLike;

namespace Game;

/// <summary>A side without a door.</summary>
[ForScripts]
public sealed class RogueLikeDoorNone : IRogueLikeDoor
{
    public DoorTypeE DoorType => DoorTypeE.None;

    public DirTypeE DirType { get; private set; }

    public RoomTypeE BehindRoomType { get; set; }

    public bool IsOpen { get; set; }

    public bool IsInDoor => false;

    public Vector3 CenterPos => Vector3.Zero;

    public void DataInit(RogueLikeWorldMap map, DirTypeE side)
    {
        DirType = side;
        map.CurRoom.SetDoorType(side, DoorType);
    }

    public void Settle() { }

    public void Update() { }
}
