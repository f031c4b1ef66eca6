/*
 * Builds a square grid of grounds in three passes: the enlarged sketch with its spots, then the
 * shore, then the patches. Each pass overwrites the one before, so a patch can replace even the
 * shore. The grid doesn't change after the constructor. Tile y grows to the north while rows of
 * text start in the north, so both the sketch and the patches are flipped. The world's origin is
 * the lower corner of tile (Size / 2, Size / 2).
 */
using System.Numerics;
using Game;
using Packer.Ground;

namespace Packer.Maps;

/// <summary>The ground of each tile of a map.</summary>
sealed class MapGround
{
    /// <summary>The number of tiles for a letter of the sketch.</summary>
    const int TilesPerLetter = 8;

    const int TileSize = WorldMapGenerator.mapScale;

    /// <summary>How far borders differ from the sketch, in letters.</summary>
    const float Bend = 1.5f;

    readonly MapText text;
    readonly GROUND[,] tiles;

    public MapGround(MapText text)
    {
        this.text = text;
        // Only the number of rows counts: 10 rows give 80 by 80 tiles.
        Size = text.Sketch.Count * TilesPerLetter;
        tiles = new GROUND[Size, Size];
        ForEach((x, y) => tiles[x, y] = FindSketchedGround(x, y));
        AddShore();
        text.Patches.ForEach(Add);
    }

    public int Size { get; }

    /// <summary>
    /// Tiles beyond the edge are impassable, so callers can look past it without a check.
    /// </summary>
    public GROUND this[int x, int y] => x >= 0 && y >= 0 && x < Size && y < Size ? tiles[x, y] : GROUND.IMPASSABLE;

    /// <summary>Returns the ground at a position in the world.</summary>
    public GROUND At(Vector2 place) =>
        this[(int)MathF.Floor(place.X / TileSize) + Size / 2, (int)MathF.Floor(place.Y / TileSize) + Size / 2];

    /// <summary>
    /// Includes the tile itself and its diagonal neighbours.
    /// </summary>
    public bool IsByWater(int x, int y) => TilesAround(x, y, 1).Any(WorldMapManager.IsOcean);

    GROUND FindSketchedGround(int x, int y)
    {
        float across = (x + 0.5f) / Size;
        float along = 1 - (y + 0.5f) / Size;
        // Noise of 0.7 moves the lookup by 1.5 * 0.2 = 0.3 letters. The row uses another seed, so
        // that both shifts differ.
        float column = across * text.Sketch.Count + Bend * (Noise.Clouds(across, along, 14, 3, text.Seed) - 0.5f);
        float row = along * text.Sketch.Count + Bend * (Noise.Clouds(across, along, 14, 3, text.Seed + 9) - 0.5f);
        // The shift can lead outside the sketch, and rows can be shorter than others, so the
        // nearest letter is used.
        string letters = text.Sketch[Math.Clamp((int)row, 0, text.Sketch.Count - 1)];
        var ground = text.Grounds[letters[Math.Clamp((int)column, 0, letters.Length - 1)]];
        return FindSpot(ground, across, along) ?? ground;
    }

    GROUND? FindSpot(GROUND ground, float across, float along)
    {
        int number = 0;
        foreach (var (spot, share) in text.Spots.GetValueOrDefault(ground, []))
        {
            // A share of 0.3 needs noise above 0.7. Each spot has its own seed, and the first
            // match wins.
            if (Noise.Clouds(across, along, 40, 2, text.Seed + 20 + 3 * number++) > 1 - share)
                return spot;
        }
        return null;
    }

    /// <summary>Adds a strip along the water, one or two tiles wide.</summary>
    void AddShore()
    {
        // The tests read this copy, so the result doesn't depend on the order of the tiles.
        var before = (GROUND[,])tiles.Clone();
        ForEach((x, y) =>
        {
            // Water and marsh keep their ground, so a marsh can touch water without a shore.
            if (WorldMapManager.IsOcean(before[x, y]) || before[x, y] == GROUND.MARSH)
                return;
            int width = Noise.Clouds((float)x / Size, (float)y / Size, 24, 1, text.Seed + 3) > 0.55f ? 2 : 1;
            for (int i = Math.Max(x - width, 0); i <= Math.Min(x + width, Size - 1); i++)
            {
                for (int j = Math.Max(y - width, 0); j <= Math.Min(y + width, Size - 1); j++)
                {
                    if (WorldMapManager.IsOcean(before[i, j]))
                        tiles[x, y] = text.Shore;
                }
            }
        });
    }

    void Add(MapText.Patch patch)
    {
        // The first row's length centres all rows. With Size 80, middle (0, 0) and four rows of
        // four letters, this fills columns 38 to 41 and rows 41 down to 38. Letters must lie
        // within the map, because they are written without the indexer's range check.
        int left = Size / 2 + (int)patch.Middle.X - patch.Rows[0].Length / 2;
        int top = Size / 2 + (int)patch.Middle.Y + patch.Rows.Count / 2 - 1;
        for (int row = 0; row < patch.Rows.Count; row++)
        {
            for (int column = 0; column < patch.Rows[row].Length; column++)
            {
                if (patch.Rows[row][column] != ' ')
                    tiles[left + column, top - row] = text.Grounds[patch.Rows[row][column]];
            }
        }
    }

    IEnumerable<GROUND> TilesAround(int x, int y, int distance)
    {
        for (int i = -distance; i <= distance; i++)
        {
            for (int j = -distance; j <= distance; j++)
                yield return this[x + i, y + j];
        }
    }

    void ForEach(Action<int, int> visit)
    {
        for (int y = 0; y < Size; y++)
        {
            for (int x = 0; x < Size; x++)
                visit(x, y);
        }
    }
}
