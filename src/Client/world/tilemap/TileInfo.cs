namespace Game;

/// <summary>One tile of the world: its ground, and the parts of a generated world that it belongs to.</summary>
/// <param name="hash">The ground's number, by which layers of ground are found.</param>
[ForScripts]
public record struct TileInfo(GROUND value, int hash, string? room, string? task)
{
    /// <summary>What lies outside of every map.</summary>
    public static readonly TileInfo Invalid = new(GROUND.IMPASSABLE, null, null);

    /// <summary>A tile of a new map.</summary>
    public static readonly TileInfo Empty = new(GROUND.IMPASSABLE, "", "");

    public TileInfo(GROUND ground, string? room, string? task) : this(ground, (int)ground, room, task) { }
}
