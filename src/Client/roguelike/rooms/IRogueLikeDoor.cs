using System.Numerics;
using RogueLike;

namespace Game;

/// <summary>A side of the player's current room: a door or a wall.</summary>
[ForScripts]
public interface IRogueLikeDoor
{
    DoorTypeE DoorType { get; }

    DirTypeE DirType { get; }

    /// <summary>The type of the next room.</summary>
    RoomTypeE BehindRoomType { get; set; }

    bool IsOpen { get; set; }

    /// <summary>Whether the player stands in the door.</summary>
    bool IsInDoor { get; }

    /// <summary>The room that the door belongs to.</summary>
    RogueLikeRoom Parent { get; }

    RogueLikeWorldMap WorldMap { get; }

    /// <summary>The size along x of the area that counts as the door; 0 for a wall.</summary>
    float Width { get; }

    /// <summary>The size along z.</summary>
    float Height { get; }

    /// <summary>The world position, on the room's border.</summary>
    Vector3 CenterPos { get; }

    /// <summary>Whether a position is inside the door.</summary>
    bool GetInDoor(Vector3 position);

    /// <summary>Prepares the door for the current room. The door is open if it was open when the player left the room.</summary>
    void DataInit(RogueLikeWorldMap map, DirTypeE side);

    /// <summary>Ignores the player for a moment. Otherwise, new arrivals would go straight back.</summary>
    void Settle();

    /// <summary>Called each frame.</summary>
    void Update();
}
