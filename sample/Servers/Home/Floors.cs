using System.Numerics;
using Tovrin;

namespace Servers;

/// <summary>What covers the ground of a home, tile by tile.</summary>
sealed class Floors(Room room, Areas areas)
{
    readonly List<FloorRecord> laid = room.Record.Part<List<FloorRecord>>("floors");

    /// <summary>Of each tile that is covered.</summary>
    public IEnumerable<string> Kinds => laid.Select(static floor => floor.Kind);

    public void Tell(Player player) =>
        player.Send(ServerMessageID.ServerTileNtf, new Server_Tile_Ntf { Tiles = { laid.Select(Describe) } });

    /// <summary>No ground covers itself, or water.</summary>
    public bool HasRoom(string kind, int x, int z)
    {
        var floor = At(kind, x, z);
        var bare = BareAt(floor);
        return areas.IsOpen(floor.Middle) && bare is not (Ground.Impassable or >= Ground.Water)
            && (Under(floor)?.Ground ?? (int)bare) != floor.Ground;
    }

    /// <returns>The kind that lay there before; none when it was the bare ground.</returns>
    public string? Lay(string kind, int x, int z)
    {
        var floor = At(kind, x, z);
        var before = Under(floor);
        if (before != null)
            laid.Remove(before);
        laid.Add(floor);
        room.Broadcast(ServerMessageID.ServerTileNtf, new Server_Tile_Ntf { Tiles = { Describe(floor) } });
        return before?.Kind;
    }

    /// <summary>The bare ground is seen again.</summary>
    /// <returns>What lay there; none when nothing did.</returns>
    public string? TakeUp(int x, int z)
    {
        var bare = At("", x, z);
        if (Under(bare) is not { } floor)
            return null;
        laid.Remove(floor);
        room.Broadcast(ServerMessageID.ServerTileNtf, new Server_Tile_Ntf { Tiles = { Describe(bare) } });
        return floor.Kind;
    }

    /// <param name="x">In hundredths, as clients send places.</param>
    static FloorRecord At(string kind, int x, int z) => new(
        kind, (int)MathF.Floor(x / (100f * Terrain.TileSize)), (int)MathF.Floor(z / (100f * Terrain.TileSize)));

    Ground BareAt(FloorRecord floor) => room.Terrain?.Value.GroundAt(floor.Middle) ?? Ground.Grass;

    FloorRecord? Under(FloorRecord floor) => laid.Find(old => (old.X, old.Z) == (floor.X, floor.Z));

    /// <summary>Clients count tiles from the map's corner.</summary>
    Tile_Entry Describe(FloorRecord floor)
    {
        const int repainted = 1;
        int half = (int)(room.HalfSize / Terrain.TileSize);
        int ground = floor.Kind == "" ? (int)BareAt(floor) : floor.Ground;
        return new Tile_Entry { X = floor.X + half, Y = floor.Z + half, Value = ground, Status = repainted };
    }

    /// <param name="X">In tiles from the middle of the map.</param>
    sealed record FloorRecord(string Kind, int X, int Z)
    {
        internal int Ground => Plan.Of(Kind)?.Ground ?? 0;

        internal Vector2 Middle => (new Vector2(X, Z) + new Vector2(0.5f)) * Terrain.TileSize;
    }
}
