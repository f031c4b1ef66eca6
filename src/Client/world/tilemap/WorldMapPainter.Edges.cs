namespace Game;

public partial class WorldMapPainter
{
    /// <summary>
    /// The index of the edge image for each combination of covered ninths of a cell, with one bit for each ninth. 0 if there is no
    /// such image.
    /// </summary>
    static readonly int[] edgeDict = InitEdgeDict();

    /// <summary>Which ninths of a cell its neighbours cover, with one bit for each, by row from the northwest.</summary>
    /// <param name="ground">The ground of the layer.</param>
    /// <param name="layerKind">One of the layers in <see cref="WorldMapConfig"/>.</param>
    public int GetTileKey(int x, int y, int layer, int ground, int layerKind)
    {
        int key = 0;
        if (HasGround(x, y + 1, layer, ground, layerKind))
            key |= 0b111_000_000;
        if (HasGround(x, y - 1, layer, ground, layerKind))
            key |= 0b000_000_111;
        if (HasGround(x - 1, y, layer, ground, layerKind))
            key |= 0b100_100_100;
        if (HasGround(x + 1, y, layer, ground, layerKind))
            key |= 0b001_001_001;
        if (HasGround(x - 1, y + 1, layer, ground, layerKind))
            key |= 0b100_000_000;
        if (HasGround(x + 1, y + 1, layer, ground, layerKind))
            key |= 0b001_000_000;
        if (HasGround(x - 1, y - 1, layer, ground, layerKind))
            key |= 0b000_000_100;
        if (HasGround(x + 1, y - 1, layer, ground, layerKind))
            key |= 0b000_000_001;
        return key;
    }

    /// <param name="cellGround">The ground of the cell itself.</param>
    /// <returns>The index of the image. 0 means the full image if the cell has this ground, and no image otherwise.</returns>
    public int GetTargetTile(int cellGround, int x, int y, int layer, int ground, int layerKind) =>
        cellGround == ground ? 0 : ChoosePiece(x, y, ground, GetTileKey(x, y, layer, ground, layerKind));

    /// <summary>Changes or removes the ground of a cell, and repaints its surroundings.</summary>
    public void DrawSingleTile(int x, int y, GROUND ground, bool remove)
    {
        int hash = (int)ground;
        if (ground == GROUND.IMPASSABLE || !worldConfig.grounds.TryGetValue(hash, out var kind) || !IsCellPosValid(x, y))
            return;
        worldGen.CellToTile(x, y, out int tileX, out int tileY);
        if (kind.groundLayer == WorldMapConfig.BASIC_GROUND_LAYER)
            DrawGround(x, y, tileX, tileY, ground, remove);
        else if (kind.groundLayer == WorldMapConfig.TOP_GROUND_LAYER)
            DrawOverlay(x, y, tileX, tileY, hash, remove);
    }

    /// <summary>Repaints the surroundings of a cell on one layer.</summary>
    public void DrawSingleTile(int x, int y, int layer, int ground, int layerKind)
    {
        var tiles = Pieces(ground);
        var tilemap = tilemaps[layer];
        for (int i = x - 1; i <= x + 1; i++)
        {
            for (int j = y - 1; j <= y + 1; j++)
            {
                bool own = HasGround(i, j, layer, ground, layerKind);
                if (own && i != x && j != y)
                    continue;
                int piece = own ? 0 : ChoosePiece(i, j, ground, GetTileKey(i, j, layer, ground, layerKind));
                tilemap.SetTile(i, j, own || piece != 0 ? tiles[piece] : null);
            }
        }
    }

    public bool IsWeb(int x, int y)
    {
        const int web = WorldMapConfig.WEB_GROUND_HASH;
        return HasGround(x, y, GroundToTilemap[web], web, WorldMapConfig.TOP_GROUND_LAYER);
    }

    /// <summary>Chooses the edge image of a ground on a cell with another ground.</summary>
    /// <param name="key">The covered ninths, see <see cref="GetTileKey"/>.</param>
    /// <returns>The index of the image, or 0 for none.</returns>
    protected virtual int ChoosePiece(int x, int y, int ground, int key) => edgeDict[key];

    static int[] InitEdgeDict()
    {
        var found = new int[0b1_000_000_000];
        for (int i = 1; i < GroundPieces.All.Length; i++)
            found[Convert.ToInt32(GroundPieces.All[i], 2)] = i;
        return found;
    }

    void DrawGround(int x, int y, int tileX, int tileY, GROUND ground, bool remove)
    {
        int old = worldGen.GetTileInfo(tileX, tileY).hash;
        worldGen.SetTileInfo(tileX, tileY, remove ? GROUND.IMPASSABLE : ground);
        if (old != WorldMapConfig.IMPASSABLE_GROUND_HASH && (remove || old != (int)ground))
        {
            if (remove || HasLoaded((int)ground))
                DrawSingleTile(x, y, GroundToTilemap[old], old, WorldMapConfig.BASIC_GROUND_LAYER);
            else
                outdatedCells.Add((x, y, old, (int)ground));
        }
        if (!remove)
            DrawSingleTile(x, y, GroundToTilemap[(int)ground], (int)ground, WorldMapConfig.BASIC_GROUND_LAYER);
        else if (webs![tileX, tileY] == 1)
            SetOverlay(x, y, tileX, tileY, WorldMapConfig.WEB_GROUND_HASH, remove);
    }

    void DrawOverlay(int x, int y, int tileX, int tileY, int hash, bool remove)
    {
        var below = worldGen.GetTileInfo(tileX, tileY);
        if (below.hash != WorldMapConfig.IMPASSABLE_GROUND_HASH && !WorldMapManager.IsOcean(below.value))
            SetOverlay(x, y, tileX, tileY, hash, remove);
    }

    void SetOverlay(int x, int y, int tileX, int tileY, int hash, bool remove)
    {
        int layer = GroundToTilemap[hash];
        webs![tileX, tileY] = remove ? 0 : 1;
        tilemaps[layer].SetTile(x, y, remove ? null : Pieces(hash)[0]);
        DrawSingleTile(x, y, layer, hash, WorldMapConfig.TOP_GROUND_LAYER);
    }

    /// <summary>The grid doesn't contain overlays, so their own layer is checked instead.</summary>
    bool HasGround(int x, int y, int layer, int ground, int layerKind) => layerKind == WorldMapConfig.TOP_GROUND_LAYER
        ? tileDict.TryGetValue(ground, out var tiles) && tilemaps[layer].GetTile(x, y) == tiles[0]
        : worldGen.GetGroundHashWithShiftCell(x, y) == ground;
}
