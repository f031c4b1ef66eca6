using System.Numerics;
using Engine.Scenes;

namespace Game;

/// <summary>
/// The tiles of one type of ground. Only the chunks near the player are drawn, and nothing is updated until the player enters
/// another chunk or a tile changes.
/// </summary>
public sealed class QZTilemap : Component
{
    /// <summary>The size of a chunk, in cells per side.</summary>
    public const int chunkSize = 12;

    const float CellsPerUnit = 1f / WorldMapGenerator.mapScale;

    /// <summary>Chunks disappear at a greater distance than they appear, by this factor. Otherwise, they could flicker.</summary>
    const float RemovalFactor = 1.5f;

    bool updateMesh;
    bool updateActiveChunk;
    int lastMaxViewDistance = -1;

    /// <summary>The distance up to which chunks are drawn, in chunks.</summary>
    public int maxViewDistance { get; set; } = 1;

    /// <summary>Whether the sprites are loaded.</summary>
    public bool atlasReady { get; set; }

    public bool enableSubmesh { get; private set; }

    /// <summary>All chunks that have had a tile.</summary>
    public Dictionary<int, QZTilemapChunkData>? chunks { get; private set; }

    /// <summary>The chunks that are drawn.</summary>
    public List<QZTilemapChunkData> activeChunks { get; } = [];

    public GridPoint playerChunkPostion { get; private set; }

    /// <summary>The minimum and maximum x, then the minimum and maximum y of all chunks.</summary>
    public int[] chunkBounds { get; } = new int[4];

    public QZGrid? grid { get; private set; }

    /// <summary>The object must already have a mesh renderer.</summary>
    /// <param name="enableSubmesh">Whether each sprite has its own shader values.</param>
    public void Init(bool enableSubmesh)
    {
        grid = new QZGrid(Object.Get<MeshRenderer>()!);
        this.enableSubmesh = enableSubmesh;
    }

    /// <param name="tile">Null to clear the cell.</param>
    public void SetTile(int x, int y, QZTile? tile)
    {
        chunks ??= [];
        int chunkX = GetTargetChunkPos(x);
        int chunkY = GetTargetChunkPos(y);
        int id = QZTilemapChunkData.GetID(chunkX, chunkY);
        if (!chunks.TryGetValue(id, out var chunk))
        {
            chunks[id] = chunk = new QZTilemapChunkData(chunkX, chunkY);
            chunkBounds[0] = Math.Min(chunkBounds[0], chunkX);
            chunkBounds[1] = Math.Max(chunkBounds[1], chunkX);
            chunkBounds[2] = Math.Min(chunkBounds[2], chunkY);
            chunkBounds[3] = Math.Max(chunkBounds[3], chunkY);
        }
        chunk.SetTile(x - chunkX * chunkSize, y - chunkY * chunkSize, tile);
        updateActiveChunk |= chunk.dirty;
    }

    public QZTile? GetTile(int x, int y)
    {
        int chunkX = GetTargetChunkPos(x);
        int chunkY = GetTargetChunkPos(y);
        if (chunks == null || !chunks.TryGetValue(QZTilemapChunkData.GetID(chunkX, chunkY), out var chunk))
            return null;
        return chunk.GetTile(x - chunkX * chunkSize, y - chunkY * chunkSize);
    }

    public Sprite? GetSprite(int x, int y) => GetTile(x, y)?.sprite;

    public void ClearAllTiles()
    {
        chunks?.Clear();
        activeChunks.Clear();
        updateMesh = true;
    }

    /// <summary>Moves the view. Only for use without a camera that follows the player.</summary>
    public void SetPlayerPosition(Vector3 position)
    {
        var chunk = GetTargetChunkPos(WorldToCell(position));
        updateActiveChunk |= chunk != playerChunkPostion;
        playerChunkPostion = chunk;
    }

    public GridPoint WorldToCell(Vector3 position) =>
        new((int)MathF.Floor(position.X * CellsPerUnit), (int)MathF.Floor(position.Z * CellsPerUnit));

    public GridPoint GetTargetChunkPos(GridPoint cell) => new(GetTargetChunkPos(cell.x), GetTargetChunkPos(cell.y));

    public int GetTargetChunkPos(int coordinate) => (int)MathF.Floor((float)coordinate / chunkSize);

    public bool PlayerChunkChanged()
    {
        if (WorldMapPainter.FollowedPosition is not { } position)
            return false;
        var chunk = GetTargetChunkPos(WorldToCell(position));
        if (chunk == playerChunkPostion)
            return false;
        playerChunkPostion = chunk;
        return true;
    }

    public bool MaxViewDistanceChanged()
    {
        bool changed = maxViewDistance != lastMaxViewDistance;
        lastMaxViewDistance = maxViewDistance;
        return changed;
    }

    /// <returns>Whether the list has changed.</returns>
    public bool UpdateActiveChunksList()
    {
        bool changed = DropFarChunks();
        int distance = maxViewDistance;
        int lastX = Math.Min(playerChunkPostion.x + distance, chunkBounds[1]);
        int lastY = Math.Min(playerChunkPostion.y + distance, chunkBounds[3]);
        for (int x = Math.Max(playerChunkPostion.x - distance, chunkBounds[0]); x <= lastX; x++)
        {
            for (int y = Math.Max(playerChunkPostion.y - distance, chunkBounds[2]); y <= lastY; y++)
            {
                if (!chunks!.TryGetValue(QZTilemapChunkData.GetID(x, y), out var chunk) || chunk.active || chunk.tileCount == 0)
                    continue;
                activeChunks.Add(chunk);
                chunk.SetActive(true);
                changed = true;
            }
        }
        return changed;
    }

    public bool HasDirtyActiveChunk()
    {
        foreach (var chunk in activeChunks)
        {
            if (chunk.dirty)
                return true;
        }
        return false;
    }

    protected override void OnFrame()
    {
        if (grid == null || chunks == null || !atlasReady || grid.meshRenderer.Material == null)
            return;
        bool moved = PlayerChunkChanged();
        if (MaxViewDistanceChanged() | moved | updateActiveChunk)
        {
            updateActiveChunk = false;
            updateMesh |= UpdateActiveChunksList();
        }
        if (!updateMesh && !HasDirtyActiveChunk())
            return;
        grid.Refresh(activeChunks, enableSubmesh);
        updateMesh = false;
    }

    protected override void OnDestroy() => grid?.Dispose();

    bool DropFarChunks()
    {
        float far = RemovalFactor * maxViewDistance;
        int count = activeChunks.Count;
        for (int i = activeChunks.Count - 1; i >= 0; i--)
        {
            var chunk = activeChunks[i];
            if (Math.Abs(chunk.x - playerChunkPostion.x) <= far && Math.Abs(chunk.y - playerChunkPostion.y) <= far
                && chunk.tileCount > 0)
                continue;
            chunk.SetActive(false);
            activeChunks[i] = activeChunks[^1];
            activeChunks.RemoveAt(activeChunks.Count - 1);
        }
        return activeChunks.Count != count;
    }
}
