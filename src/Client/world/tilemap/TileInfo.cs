namespace Game;

/// <summary>A tile of the map: its ground, and its room and task in a generated world.</summary>
/// <param name="hash">The ground as a number, which is the key of its layer.</param>
[ForScripts]
public record struct TileInfo(GROUND value, int hash, string? room, string? task)
{
    /// <summary>Stands for all tiles outside the map.</summary>
    public static readonly TileInfo Invalid = new(GROUND.IMPASSABLE, room: null, task: null);

    /// <summary>For the tiles of a new map.</summary>
    public static readonly TileInfo Empty = new(GROUND.IMPASSABLE, room: "", task: "");

    public TileInfo(GROUND ground, string? room, string? task) : this(ground, (int)ground, room, task) { }
}
