using System.Buffers.Binary;
using System.Numerics;
using System.Text.Json;

namespace Servers;

/// <summary>Where players and creatures can walk: not in water, nor through trees, rocks and houses.</summary>
public sealed class Terrain
{
    public const int TileSize = 4;

    const int HeaderLength = 8;

    /// <summary>The radius of objects that aren't in the list below.</summary>
    const float DefaultRadius = 0.8f;

    /// <summary>
    /// The radius of objects by the beginning of their name. Those with 0 don't block the way. Clients have the same radius for the hut, which
    /// keeps players from building there.
    /// </summary>
    static readonly (string Name, float Radius)[] radii =
    [
        ("grass", 0), ("flower", 0), ("mushroom", 0), ("flint", 0), ("sapling", 0.3f),
        ("hut", 1.7f), ("tent", 2.2f), ("campfire", 1.2f), ("steps", 1.3f),
    ];

    readonly Ground[] tiles;
    readonly int size;

    /// <summary>By tile: the positions of its obstacles, with the radius as the third coordinate.</summary>
    readonly Dictionary<(int X, int Y), List<Vector3>> obstacles = [];

    /// <summary>The lamps and houses of the map, and the radius of their light.</summary>
    readonly List<(Vector2 Position, float Radius)> lights = [];

    /// <param name="ground">The client's file with the tiles of the map.</param>
    /// <param name="scenery">The client's list of objects that never change.</param>
    /// <param name="workable">The client's list of objects that players can use.</param>
    public Terrain(byte[] ground, byte[] scenery, byte[] workable) : this(ground)
    {
        Workable = [.. Read(workable).Select(mapObject => (mapObject.Sprite, mapObject.Position))];
        var fixedObjects = Read(scenery).ToArray();
        Scenery = [.. fixedObjects.Select(mapObject => (mapObject.Position, RadiusOf(mapObject.Sprite)))];
        foreach (var (sprite, position, light) in fixedObjects)
        {
            AddObstacle(sprite, position);
            if (light > 0)
                lights.Add((position, light));
        }
        foreach (var (sprite, position) in Workable)
            AddObstacle(sprite, position);
    }

    /// <summary>A map without objects.</summary>
    public Terrain(byte[] ground)
    {
        size = BinaryPrimitives.ReadInt16LittleEndian(ground.AsSpan(HeaderLength / 2));
        tiles = new Ground[size * size];
        for (int i = 0; i < tiles.Length; i++)
            tiles[i] = (Ground)BinaryPrimitives.ReadInt16LittleEndian(ground.AsSpan(HeaderLength + i * sizeof(short)));
    }

    public float HalfSize => size * TileSize / 2f;

    /// <summary>The objects that players can use.</summary>
    public IReadOnlyList<(string Sprite, Vector2 Position)> Workable { get; } = [];

    /// <summary>The objects that never change.</summary>
    public IReadOnlyList<(Vector2 Position, float Radius)> Scenery { get; } = [];

    public Ground GroundAt(Vector2 position)
    {
        var (x, y) = Tile(position);
        (x, y) = (x + size / 2, y + size / 2);
        return x < 0 || y < 0 || x >= size || y >= size ? Ground.Impassable : tiles[y * size + x];
    }

    /// <param name="maxDistance">The result if there is no water within this distance.</param>
    public float DistanceToWater(Vector2 position, float maxDistance)
    {
        var (x, y) = Tile(position);
        int around = (int)(maxDistance / TileSize) + 1;
        for (int i = x - around; i <= x + around; i++)
        {
            for (int j = y - around; j <= y + around; j++)
            {
                var corner = new Vector2(i, j) * TileSize;
                var opposite = corner + new Vector2(TileSize);
                if (GroundAt((corner + opposite) / 2) >= Ground.Water)
                    maxDistance = Math.Min(maxDistance, Vector2.Distance(position, Vector2.Clamp(position, corner, opposite)));
            }
        }
        return maxDistance;
    }

    /// <summary>Whether a light of the map reaches the position.</summary>
    public bool IsLit(Vector2 position) => lights.Exists(light => Vector2.Distance(position, light.Position) < light.Radius);

    /// <param name="radius">The radius that must be free.</param>
    public bool IsFree(Vector2 position, float radius)
    {
        // Painted shores are up to this far from the borders of their tiles.
        const float shore = 1.2f;
        for (int corner = 0; corner < 4; corner++)
        {
            var offset = new Vector2((corner & 1) * 2 - 1, (corner & 2) - 1) * shore;
            if (GroundAt(position + offset) is Ground.Impassable or >= Ground.Water)
                return false;
        }
        var (x, y) = Tile(position);
        for (int i = 0; i < 9; i++)
        {
            foreach (var obstacle in obstacles.GetValueOrDefault((x + i % 3 - 1, y + i / 3 - 1), []))
            {
                if (Vector2.Distance(position, new Vector2(obstacle.X, obstacle.Y)) < obstacle.Z + radius)
                    return false;
            }
        }
        return true;
    }

    /// <summary>Whether the straight path between two positions is free.</summary>
    public bool IsOpen(Vector2 from, Vector2 to, float radius)
    {
        const float step = 0.5f;
        int steps = (int)(Vector2.Distance(from, to) / step) + 1;
        for (int i = 1; i <= steps; i++)
        {
            if (!IsFree(Vector2.Lerp(from, to, (float)i / steps), radius))
                return false;
        }
        return true;
    }

    static IEnumerable<(string Sprite, Vector2 Position, float Light)> Read(byte[] mapObjects)
    {
        using var text = JsonDocument.Parse(mapObjects);
        foreach (var mapObject in text.RootElement.GetProperty("ents").EnumerateObject().SelectMany(kind => kind.Value.EnumerateArray()))
        {
            var position = new Vector2(mapObject.GetProperty("x").GetSingle(), mapObject.GetProperty("z").GetSingle());
            float light = mapObject.TryGetProperty("light_radius", out var hundredths) ? hundredths.GetInt32() / 100f : 0;
            yield return (mapObject.GetProperty("animname").GetString()!, position, light);
        }
    }

    void AddObstacle(string sprite, Vector2 position)
    {
        float radius = RadiusOf(sprite);
        if (radius == 0)
            return;
        var tile = Tile(position);
        if (!obstacles.TryGetValue(tile, out var here))
            obstacles[tile] = here = [];
        here.Add(new Vector3(position, radius));
    }

    static float RadiusOf(string sprite) =>
        radii.Where(entry => sprite.StartsWith(entry.Name)).Select(entry => entry.Radius).FirstOrDefault(DefaultRadius);

    static (int X, int Y) Tile(Vector2 position) =>
        ((int)MathF.Floor(position.X / TileSize), (int)MathF.Floor(position.Y / TileSize));
}
