using System.Collections;
using System.Numerics;

namespace Game;

public partial class WorldMapPainter
{
    /// <summary>The side, in tiles, of the squares in which the ground is painted.</summary>
    public const int logicChunkSize = 8;

    static readonly GridPoint nowhere = new(int.MinValue, int.MinValue);

    readonly HashSet<GridPoint> paintedChunks = [];
    GridPoint chunkPlayer = nowhere;

    /// <summary>So many chunks around the player's own are painted.</summary>
    public int maxChunkRadius { get; set; } = 1;

    /// <summary>Each frame: paints when the player has come to another chunk.</summary>
    public void CheckSurroundingChunks()
    {
        if (FollowedPosition is { } position)
            PaintAround(position);
    }

    public void PaintAround(Vector3 position)
    {
        var tile = worldGen.WorldToTile(position);
        var chunk = new GridPoint(tile.x / logicChunkSize, tile.y / logicChunkSize);
        if (chunk == chunkPlayer)
            return;
        chunkPlayer = chunk;
        PaintSurroundingChunks();
    }

    public void PaintSurroundingChunks()
    {
        for (int x = -maxChunkRadius; x <= maxChunkRadius; x++)
        {
            for (int y = -maxChunkRadius; y <= maxChunkRadius; y++)
            {
                var chunk = new GridPoint(chunkPlayer.x + x, chunkPlayer.y + y);
                if (paintedChunks.Add(chunk))
                    PaintChunk(chunk);
            }
        }
    }

    public void PaintChunk(GridPoint chunk)
    {
        var first = worldGen.TileToCell(chunk.x * logicChunkSize, chunk.y * logicChunkSize);
        for (int x = first.x; x < first.x + logicChunkSize; x++)
        {
            for (int y = first.y; y < first.y + logicChunkSize; y++)
                DrawSingleTile(x, y, worldGen.GetTileInfoWithShiftCell(x, y).value, remove: false);
        }
    }

    /// <summary>A stepwise task: the ground of the whole map.</summary>
    public IEnumerator DrawAllTileMap()
    {
        foreach (var tilemap in tilemaps)
            tilemap.ClearAllTiles();
        var first = worldGen.TileToCell(0, 0);
        for (int x = first.x; x < first.x + worldGen.GetMapWidth(); x++)
        {
            for (int y = first.y; y < first.y + worldGen.GetMapHeight(); y++)
            {
                var tile = worldGen.GetTileInfoWithShiftCell(x, y);
                if (LoadMissingTiles(tile.hash) is { } loading)
                    yield return loading;
                DrawSingleTile(x, y, tile.value, remove: false);
                if (UtilFunc.CanBYieldReturnNull)
                    yield return null;
            }
        }
    }

    /// <summary>A stepwise task: one layer of the whole map.</summary>
    public IEnumerator DrawSingleTileMap(int layer)
    {
        tilemaps[layer].ClearAllTiles();
        int ground = TilemapToGround[layer];

        // Most maps have no webs, and the pictures of these are large.
        if (ground == WorldMapConfig.WEB_GROUND_HASH)
        {
            yield return DrawWebs();
            yield break;
        }
        if (LoadMissingTiles(ground) is { } loading)
            yield return loading;
        if (worldConfig.grounds[ground].groundLayer == WorldMapConfig.BASIC_GROUND_LAYER)
            DrawLayer(layer, ground);
    }

    /// <summary>
    /// A stepwise task: what is drawn at once when a map is set up. The grounds follow when the player comes near; only tools
    /// get them here.
    /// </summary>
    public IEnumerator DrawMap(bool combineRoadMesh)
    {
        if (offline)
            yield return DrawAllTileMap();
        yield return DrawSingleTileMap(GroundToTilemap[WorldMapConfig.WEB_GROUND_HASH]);
        yield return mapRoad!.GenerateRoadObject(offline, combineRoadMesh);
    }

    public void ClearMap()
    {
        foreach (var tilemap in tilemaps)
            tilemap.ClearAllTiles();
        paintedChunks.Clear();
        chunkPlayer = nowhere;
        ForgetFallOff();
    }

    IEnumerator DrawWebs()
    {
        for (int x = 0; x < webs!.GetLength(0); x++)
        {
            for (int y = 0; y < webs.GetLength(1); y++)
            {
                if (webs[x, y] > 0)
                {
                    var cell = worldGen.TileToCell(x, y);
                    DrawSingleTile(cell.x, cell.y, GROUND.WEB, remove: false);
                }
                if (UtilFunc.CanBYieldReturnNull)
                    yield return null;
            }
        }
    }

    /// <summary>One ring of cells outside of the map carries the pieces that reach out of it.</summary>
    void DrawLayer(int layer, int ground)
    {
        var tiles = Pieces(ground);
        var first = worldGen.TileToCell(-1, -1);
        var last = worldGen.TileToCell(worldGen.GetMapWidth(), worldGen.GetMapHeight());
        for (int x = first.x; x <= last.x; x++)
        {
            for (int y = first.y; y <= last.y; y++)
            {
                int own = worldGen.GetGroundHashWithShiftCell(x, y);
                int piece = GetTargetTile(own, x, y, layer, ground, WorldMapConfig.BASIC_GROUND_LAYER);
                if (piece != 0 || own == ground)
                    tilemaps[layer].SetTile(x, y, tiles[piece]);
            }
        }
    }
}
