using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The inside of the houses of a home, with its first furniture.</summary>
sealed class HouseInterior(Room room, Structures structures) : RoomSystem
{
    /// <summary>Tiles along each side of the map. Clients show their own floor instead.</summary>
    const short Size = 8;

    /// <summary>Half the size of the floor that clients draw.</summary>
    static readonly Vector2 halfSize = new(9, 6);

    static readonly WorldInfo floorMap = TileMap.Pack(Size, static (_, _) => Ground.Boards);
    static readonly FurniturePiece[] furniture = Json.Table<FurniturePiece[]>("houseinterior");

    public override void Start()
    {
        room.MapData = floorMap;
        room.IsPlayable = static position => Math.Abs(position.X) <= halfSize.X && Math.Abs(position.Y) <= halfSize.Y;
    }

    /// <summary>Where players arrive.</summary>
    public static Vector2 EntryPosition { get; } = new(-4, 3.5f);

    public override void Populate()
    {
        if (structures.All.Count > 0)
            return;
        foreach (var piece in furniture)
            structures.Add(StructureRecord.At(piece.Is, new Vector2(piece.X, piece.Y) * halfSize));
    }
}
