using System.Numerics;

namespace Game;

/// <summary>
/// Reads the ground and the roads of a level from a tile map file. A damaged file changes nothing. All counts are checked
/// against the size of the file before memory is allocated for them.
/// </summary>
/// <param name="keepUnknown">Whether to keep grounds that the game doesn't know. Otherwise, they become impassable.</param>
sealed class TileMapReader(MemoryStream bytes, bool keepUnknown = false)
{
    const int BytesPerTile = 2;
    const int BytesPerPoint = 8;

    readonly BinaryReader reader = new(bytes);

    /// <exception cref="InvalidDataException">The file is damaged, or isn't a map.</exception>
    /// <exception cref="EndOfStreamException">The file is incomplete.</exception>
    public void Read(LevelData level)
    {
        // The signature isn't checked.
        if (reader.ReadChars(4).Length < 4)
            throw new EndOfStreamException("it is too short");
        int width = reader.ReadInt16();
        int height = reader.ReadInt16();
        CheckSize((long)width * height, BytesPerTile, width < 0 || height < 0);
        var tiles = ReadTiles(width, height);
        List<List<Vector3>> roads = [];
        List<MapRoadType> types = [];
        if (!AtEnd)
            ReadRoads(roads, types);
        (level.mapInfo, level.webs) = (tiles, new int[width, height]);
        (level.roads, level.roadType) = (roads, types);
    }

    bool AtEnd => bytes.Position >= bytes.Length;

    TileInfo[,] ReadTiles(int width, int height)
    {
        var tiles = new TileInfo[width, height];
        for (int y = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++)
            {
                var ground = (GROUND)reader.ReadByte();
                if (!keepUnknown && !Enum.IsDefined(ground))
                    ground = GROUND.IMPASSABLE;
                tiles[x, y] = new TileInfo(ground, room: "Forest", task: null);

                // The second byte of each tile is unused.
                reader.ReadByte();
            }
        }
        return tiles;
    }

    void ReadRoads(List<List<Vector3>> roads, List<MapRoadType> types)
    {
        var points = new Vector3[ReadCount(BytesPerPoint)];
        for (int i = 0; i < points.Length; i++)
            points[i] = new Vector3(reader.ReadSingle(), 0, reader.ReadSingle());
        int[] lengths = new int[ReadCount(sizeof(int))];
        for (int i = 0; i < lengths.Length; i++)
            lengths[i] = reader.ReadInt32();
        if (AtEnd)
        {
            types.AddRange(Enumerable.Repeat(MapRoadType.StoneRoad, lengths.Length));
        }
        else
        {
            for (int i = ReadCount(sizeof(byte)); i > 0; i--)
                types.Add(reader.ReadByte() == (byte)MapRoadType.Path ? MapRoadType.Path : MapRoadType.StoneRoad);
        }
        int start = 0;
        foreach (int length in lengths)
        {
            // A negative length would reuse points of earlier roads.
            int count = Math.Max(length, 0);
            if (count > points.Length - start)
                throw new InvalidDataException($"its roads need more points than the {points.Length} in the file");
            roads.Add([.. points.AsSpan(start, count)]);
            start += count;
        }
    }

    int ReadCount(int bytesEach)
    {
        int count = reader.ReadInt32();
        CheckSize(count, bytesEach, count < 0);
        return count;
    }

    void CheckSize(long count, int bytesEach, bool isNegative)
    {
        if (isNegative || count * bytesEach > bytes.Length - bytes.Position)
            throw new InvalidDataException($"{count} entries don't fit into the {bytes.Length - bytes.Position} bytes left");
    }
}
