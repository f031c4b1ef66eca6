using System.Numerics;
using RogueLike;

namespace Game;

/// <summary>What closes one side of the room that the player is in: a door, or a wall.</summary>
[ForScripts]
public interface IRogueLikeDoor
{
    DoorTypeE DoorType { get; }

    DirTypeE DirType { get; }

    /// <summary>What a way leads to.</summary>
    RoomTypeE BehindRoomType { get; set; }

    bool IsOpen { get; set; }

    /// <summary>The player stands in it.</summary>
    bool IsInDoor { get; }

    /// <summary>The room that it belongs to.</summary>
    RogueLikeRoom Parent { get; }

    RogueLikeWorldMap WorldMap { get; }

    /// <summary>From side to side, of the place where one stands in it; a wall has none.</summary>
    float Width { get; }

    /// <summary>Of that place, away from the camera.</summary>
    float Height { get; }

    /// <summary>In the world, on the border of the room.</summary>
    Vector3 CenterPos { get; }

    /// <summary>Whether who is there stands in it.</summary>
    bool GetInDoor(Vector3 place);

    /// <summary>Takes its place in the present room. It is as open as it was when the player left.</summary>
    void DataInit(RogueLikeWorldMap map, DirTypeE side);

    /// <summary>For a while it doesn't see who comes, so that nobody is thrown back through it.</summary>
    void Settle();

    /// <summary>Each frame.</summary>
    void Update();
}
