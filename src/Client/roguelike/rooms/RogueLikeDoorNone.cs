/*
 * Fills a side of the room that has only a wall, so that RogueLikeRoom can treat all sides alike:
 * it has no size, lets nobody in and does nothing per frame.
 */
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

    public RogueLikeWorldMap WorldMap { get; private set; } = null!;

    public RogueLikeRoom Parent => WorldMap.CurRoom;

    public float Width => 0;

    public float Height => 0;

    public Vector3 CenterPos => Vector3.Zero;

    public bool GetInDoor(Vector3 position) => false;

    public void DataInit(RogueLikeWorldMap map, DirTypeE side)
    {
        (WorldMap, DirType) = (map, side);
        // Shows the wall on this side and hides both kinds of door, if the room's prefab exists.
        map.CurRoom.SetDoorType(side, DoorType);
    }

    public void Settle() { }

    public void Update() { }
}
