using System.Numerics;
using Game;
using Packer.Ground;

namespace Packer.Maps;

/// <summary>All objects on a map: those that were placed by hand, and the plants around them.</summary>
sealed class MapThings
{
    const int TileSize = WorldMapGenerator.mapScale;

    /// <summary>Half the width of a road with room for players, in world units.</summary>
    const float RoadRoom = 2.6f;

    /// <summary>The <see cref="Growth.Room"/> of objects that don't grow, such as fences.</summary>
    const float ObjectRoom = 2;

    /// <summary>The largest <see cref="Growth.Room"/>, and so the size of the squares in <see cref="taken"/>.</summary>
    const int WidestRoom = 8;

    /// <summary>The positions of plants in a group.</summary>
    static readonly Vector2[] groupPlaces = [new(0, 0), new(0, -1), new(-1, 0), new(1, 0)];

    readonly MapText text;
    readonly MapGround ground;
    readonly MapRoads roads;
    readonly Dictionary<(int X, int Y), List<(Vector2 Place, float Room)>> taken = [];

    public MapThings(MapText text, MapGround ground, MapRoads roads)
    {
        (this.text, this.ground, this.roads) = (text, ground, roads);
        foreach (var (picture, places) in text.Things)
        {
            float room = text.Growth.Values.SelectMany(list => list).FirstOrDefault(growth => growth.Pictures.Contains(picture))?.Room
                ?? ObjectRoom;
            foreach (var place in places.Select(Round))
            {
                All.Add((picture, place));
                Reserve(place, room);
            }
        }
        for (int y = 0; y < ground.Size; y++)
        {
            for (int x = 0; x < ground.Size; x++)
            {
                int number = 0;
                foreach (var growth in text.Growth.GetValueOrDefault(ground[x, y], []))
                    Grow(growth, number++, x, y);
            }
        }
    }

    public List<(string Picture, Vector2 Place)> All { get; } = [];

    void Grow(Growth growth, int number, int x, int y)
    {
        var tile = new Vector2(x, y) - new Vector2(ground.Size / 2);

        // The client only supports whole units.
        var place = Round((tile + new Vector2(Chance(1), Chance(2))) * TileSize);
        string picture = growth.Pictures[(int)(Chance(3) * growth.Pictures.Length)];
        if (Chance(0) >= growth.PerTile * Abundance(x, y) || growth.ByWater && !ground.IsByWater(x, y) || !HasRoom(place, growth.Room))
            return;
        Reserve(place, growth.Room);
        if (!growth.Together)
        {
            All.Add((picture, place));
            return;
        }
        for (int i = 0; i < growth.Pictures.Length; i++)
            All.Add((growth.Pictures[i], place + groupPlaces[i]));

        // Returns a random number below 1. It depends only on the tile, so that changes elsewhere don't move its plants.
        float Chance(int drawIndex) => 0.9999f * Noise.Hash(x, y, text.Seed + 100 * number + drawIndex);
    }

    /// <summary>Returns how dense plants are around a tile. The average is 1.</summary>
    float Abundance(int x, int y) =>
        0.2f + 1.6f * Noise.Step(0.3f, 0.7f, Noise.Clouds((float)x / ground.Size, (float)y / ground.Size, 32, 2, text.Seed + 5));

    bool HasRoom(Vector2 place, float room)
    {
        if (text.Clearings.Any(clearing => Vector2.Distance(new Vector2(clearing.X, clearing.Y), place) < clearing.Z))
            return false;
        var (column, row) = Square(place);
        for (int x = column - 1; x <= column + 1; x++)
        {
            for (int y = row - 1; y <= row + 1; y++)
            {
                foreach (var other in taken.GetValueOrDefault((x, y), []))
                {
                    if (Vector2.Distance(other.Place, place) < (other.Room + room) / 2)
                        return false;
                }
            }
        }
        return roads.DistanceTo(place) > RoadRoom && !StandsInWater(place);
    }

    /// <summary>Where the coast bends, water covers the edges of land tiles.</summary>
    bool StandsInWater(Vector2 place)
    {
        const float distance = 0.7f;
        return WorldMapManager.IsOcean(ground.At(place + new Vector2(distance, 0)))
            && WorldMapManager.IsOcean(ground.At(place + new Vector2(0, distance)));
    }

    void Reserve(Vector2 place, float room)
    {
        var square = Square(place);
        if (!taken.TryGetValue(square, out var things))
            taken[square] = things = [];
        things.Add((place, room));
    }

    static Vector2 Round(Vector2 place) => new(MathF.Round(place.X), MathF.Round(place.Y));

    static (int X, int Y) Square(Vector2 place) =>
        ((int)MathF.Floor(place.X / WidestRoom), (int)MathF.Floor(place.Y / WidestRoom));
}
