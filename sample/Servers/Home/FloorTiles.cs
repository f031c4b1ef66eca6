using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>The floors and paths that cover the ground of a home.</summary>
sealed class FloorTiles(Room room, Areas areas)
{
    readonly List<TileRecord> tiles = room.Record.Part<List<TileRecord>>("floors");

    public void SendTiles(Player player) =>
        player.Send(ServerMessageID.ServerTileNtf, new Server_Tile_Ntf { Tiles = { tiles.Select(Describe) } });

    /// <summary>A floor can't cover water, or ground that looks the same.</summary>
    public bool HasRoom(string kind, int x, int z)
    {
        var floor = At(kind, x, z);
        var ground = GroundUnder(floor);
        return areas.IsOpen(floor.Middle) && ground is not (Ground.Impassable or >= Ground.Water)
            && (FindAt(floor)?.Ground ?? (int)ground) != floor.Ground;
    }

    /// <returns>The previous floor; null if there was none.</returns>
    public string? Add(string kind, int x, int z)
    {
        var floor = At(kind, x, z);
        var before = FindAt(floor);
        if (before != null)
            tiles.Remove(before);
        tiles.Add(floor);
        room.Broadcast(ServerMessageID.ServerTileNtf, new Server_Tile_Ntf { Tiles = { Describe(floor) } });
        return before?.Kind;
    }

    /// <returns>The removed floor; null if there was none.</returns>
    public string? Remove(int x, int z)
    {
        var emptyTile = At("", x, z);
        if (FindAt(emptyTile) is not { } floor)
            return null;
        tiles.Remove(floor);
        room.Broadcast(ServerMessageID.ServerTileNtf, new Server_Tile_Ntf { Tiles = { Describe(emptyTile) } });
        return floor.Kind;
    }

    /// <param name="x">In hundredths of a unit, like all positions from clients.</param>
    static TileRecord At(string kind, int x, int z) => new(
        kind, (int)MathF.Floor(x / (100f * Terrain.TileSize)), (int)MathF.Floor(z / (100f * Terrain.TileSize)));

    Ground GroundUnder(TileRecord floor) => room.Terrain?.Value.GroundAt(floor.Middle) ?? Ground.Grass;

    /// <returns>The floor that covers the same tile now; null if there is none.</returns>
    TileRecord? FindAt(TileRecord floor) => tiles.Find(old => (old.X, old.Z) == (floor.X, floor.Z));

    /// <summary>Clients count tiles from the corner of the map.</summary>
    Tile_Entry Describe(TileRecord floor)
    {
        const int repainted = 1;
        int half = (int)(room.HalfSize / Terrain.TileSize);
        int ground = floor.Kind == "" ? (int)GroundUnder(floor) : floor.Ground;
        return new Tile_Entry { X = floor.X + half, Y = floor.Z + half, Value = ground, Status = repainted };
    }

    /// <param name="X">In tiles from the middle of the map.</param>
    sealed record TileRecord(string Kind, int X, int Z)
    {
        internal int Ground => Plan.Of(Kind)?.Ground ?? 0;

        internal Vector2 Middle => (new Vector2(X, Z) + new Vector2(0.5f)) * Terrain.TileSize;
    }
}
