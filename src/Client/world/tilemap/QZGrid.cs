/*
 * Turns the tiles of map chunks into quads of a single mesh, which this class owns and shows
 * through the given renderer. Each refresh clears the mesh and rebuilds it from all given chunks.
 * Without submeshes, the quads go straight into the mesh and share one texture. With submeshes,
 * the corners are first grouped by sprite, then each group gets its own index range, material slot
 * and shader values.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Builds the mesh for the tiles of one type of ground.</summary>
public sealed class QZGrid(MeshRenderer meshRenderer) : IDisposable
{
    /// <summary>One cell east.</summary>
    public static readonly Vector3 unitVectorX = new(WorldMapGenerator.mapScale, 0, 0);

    /// <summary>One cell north.</summary>
    public static readonly Vector3 unitVectorZ = new(0, 0, WorldMapGenerator.mapScale);

    static readonly int mainTexture = ShaderValue.Id("_MainTex");
    static readonly int lowerCorners = ShaderValue.Id("_MainTex_UV[0]");
    static readonly int upperCorners = ShaderValue.Id("_MainTex_UV[1]");

    readonly Mesh mesh = new();

    /// <summary>The corners of the tiles by sprite. Each sprite has its own submesh.</summary>
    readonly OrderedDictionary<Sprite, List<Vector3>> sortedVertex = [];

    public MeshRenderer meshRenderer { get; } = meshRenderer;

    public void Refresh(List<QZTilemapChunkData> chunks, bool enableSubmesh)
    {
        if (!meshRenderer.Alive)
            return;
        // Both ways of building only append, so old quads would otherwise stay in the mesh.
        ClearMeshData();
        if (enableSubmesh)
            CalcuMeshContainsSubmesh(chunks);
        else
            CalcuMeshNotContainsSubmesh(chunks);
        mesh.Changed();
        meshRenderer.Mesh = mesh;
    }

    /// <summary>Clears the mesh, but keeps the material of the ground.</summary>
    public void ClearMeshData()
    {
        var materials = meshRenderer.Materials;
        // Slot 0 holds the ground's material, which AddSprite reuses for the further slots. Of
        // three materials, the last two go.
        if (materials.Count > 1)
            materials.RemoveRange(1, materials.Count - 1);
        sortedVertex.Clear();
        mesh.Clear();
    }

    public void Dispose() => mesh.Dispose();

    /// <summary>Builds the mesh without submeshes. All sprites must be in one texture.</summary>
    void CalcuMeshNotContainsSubmesh(List<QZTilemapChunkData> chunks)
    {
        Texture? texture = null;
        foreach (var chunk in chunks)
        {
            chunk.UpdateValidTilesData(hasSubmesh: false);
            var tiles = chunk.GetTiles();
            for (int i = 0; i < tiles.Length; i++)
            {
                // Skips empty cells and tiles without a sprite. The index still counts them, so
                // the other tiles keep their places.
                if (tiles[i]?.sprite is not { } sprite)
                    continue;
                // The first sprite found supplies the texture for all quads.
                texture ??= sprite.Texture;
                AddTile(Corner(chunk, i), sprite.Corners);
            }
        }
        if (texture != null)
            meshRenderer.Values().Set(mainTexture, texture);
    }

    void CalcuMeshContainsSubmesh(List<QZTilemapChunkData> chunks)
    {
        foreach (var chunk in chunks)
        {
            chunk.UpdateValidTilesData(hasSubmesh: true);
            foreach (var (sprite, tiles) in chunk.sortedTiles)
            {
                // Collects a sprite's tiles from all chunks before adding quads, because a submesh
                // is one unbroken range of indices.
                if (!sortedVertex.TryGetValue(sprite, out var corners))
                    sortedVertex.Add(sprite, corners = []);
                foreach (int tile in tiles)
                    corners.Add(Corner(chunk, tile));
            }
        }
        foreach (var (sprite, corners) in sortedVertex)
            AddSprite(sprite, corners);
    }

    void AddSprite(Sprite sprite, List<Vector3> corners)
    {
        // Taken before the submesh is added, so it is the index of both the submesh and its
        // material. The third sprite gets slot 2.
        int slot = mesh.SubMeshes.Count;
        int first = mesh.IndexCount;
        var uv = sprite.Corners;
        foreach (var corner in corners)
            AddTile(corner, uv);
        mesh.SubMeshes.Add(new SubMesh(first, mesh.IndexCount - first));
        if (slot > 0)
            meshRenderer.Materials.Add(meshRenderer.Material);
        var values = meshRenderer.Values(slot);
        values.Set(mainTexture, sprite.Texture);
        values.Set(lowerCorners, new Vector4(uv.BottomLeft, uv.BottomRight.X, uv.BottomRight.Y));
        values.Set(upperCorners, new Vector4(uv.TopLeft, uv.TopRight.X, uv.TopRight.Y));
    }

    void AddTile(Vector3 corner, in SpriteCorners uv) => mesh.AddQuad(
        new Vertex(corner, uv.BottomLeft),
        new Vertex(corner + unitVectorZ, uv.TopLeft),
        new Vertex(corner + unitVectorX + unitVectorZ, uv.TopRight),
        new Vertex(corner + unitVectorX, uv.BottomRight));

    /// <summary>
    /// Tiles are numbered row by row from the chunk's corner. With 12 cells per side, tile 27 is at
    /// column 3, row 2, so in chunk (1, 0) it is cell (15, 2), which the unit vectors scale to
    /// world size.
    /// </summary>
    static Vector3 Corner(QZTilemapChunkData chunk, int tile) =>
        unitVectorX * (chunk.x * QZTilemap.chunkSize + tile % QZTilemap.chunkSize)
        + unitVectorZ * (chunk.y * QZTilemap.chunkSize + tile / QZTilemap.chunkSize);
}
