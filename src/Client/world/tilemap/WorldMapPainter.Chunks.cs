using System.Collections;
using System.Numerics;

namespace Game;

public partial class WorldMapPainter
{
    /// <summary>The size of the chunks in which the ground is painted, in tiles per side.</summary>
    public const int logicChunkSize = 8;

    static readonly GridPoint nowhere = new(int.MinValue, int.MinValue);

    readonly HashSet<GridPoint> paintedChunks = [];

    /// <summary>The chunk around which the ground was last painted.</summary>
    GridPoint centerChunk = nowhere;

    /// <summary>How many chunks are painted on each side of the player's chunk.</summary>
    public int maxChunkRadius { get; set; } = 1;

    /// <summary>Called each frame. Paints after the player has entered another chunk.</summary>
    public void CheckSurroundingChunks()
    {
        if (FollowedPosition is { } position)
            PaintAround(position);
    }

    public void PaintAround(Vector3 position)
    {
        var tile = worldGen.WorldToTile(position);
        var chunk = new GridPoint(tile.x / logicChunkSize, tile.y / logicChunkSize);
        if (chunk == centerChunk)
            return;
        centerChunk = chunk;
        PaintSurroundingChunks();
    }

    public void PaintSurroundingChunks()
    {
        for (int x = -maxChunkRadius; x <= maxChunkRadius; x++)
        {
            for (int y = -maxChunkRadius; y <= maxChunkRadius; y++)
            {
                var chunk = new GridPoint(centerChunk.x + x, centerChunk.y + y);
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

    /// <summary>A coroutine that paints the ground of the whole map.</summary>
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

    /// <summary>A coroutine that paints one layer of the whole map.</summary>
    public IEnumerator DrawSingleTileMap(int layer)
    {
        tilemaps[layer].ClearAllTiles();
        int ground = TilemapToGround[layer];

        // Webs have large textures, and most maps don't need them.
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
    /// A coroutine that draws everything that must be visible from the start. In the game, the ground is only painted when the player
    /// comes near. Tools need all of it at once.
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
        centerChunk = nowhere;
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

    /// <summary>Paints a layer, including one row of cells around the map for the edges of the outermost tiles.</summary>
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
