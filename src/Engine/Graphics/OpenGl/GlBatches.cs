using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// Combines the items of a pass into as few draw calls as possible without changing their order. A draw call costs more than
/// hundreds of vertices, so meshes that are small or change often are copied into shared buffers.
/// </summary>
sealed class GlBatches(GlGpu gpu)
{
    /// <summary>Meshes with at most this many vertices are always copied.</summary>
    const int MaxVerticesToCopy = 32;

    const int RowsPerMatrix = 4;

    /// <summary>The values of each object start with two matrices.</summary>
    const int MatrixRows = 2 * RowsPerMatrix;

    static readonly int mainTexture = ShaderValue.Id("_MainTex");

    readonly GlObjects objects = new(gpu);
    GlBatch[] batches = new GlBatch[16];
    int vertexCount;
    int indexCount;
    int valueCount;
    int batchCount;

    public ReadOnlySpan<GlBatch> All => batches.AsSpan(0, batchCount);

    /// <summary>The index of the matrix from the world to the screen in the objects' values.</summary>
    public int WorldToScreen { get; private set; }

    /// <summary>The buffers of the copied items.</summary>
    public GlSharedBuffers SharedBuffers { get; } = new(gpu.Gl);

    /// <summary>Collects and uploads the items of a pass.</summary>
    public void Fill(ReadOnlySpan<DrawItem> items, in Matrix4x4 worldToScreen)
    {
        int maxCount = 0;
        int rows = RowsPerMatrix; // The values start with the matrix from the world to the screen.
        foreach (ref readonly var item in items)
        {
            maxCount += IsCopied(item.Mesh) ? item.Count : 0;
            rows += MatrixRows + gpu.GetProgram(item.Material.Shader).OwnValues.Length;
        }
        if (maxCount > 0)
            SharedBuffers.Begin(maxCount);
        (vertexCount, indexCount) = (0, 0);
        WorldToScreen = valueCount = objects.Values.Begin(rows);
        try
        {
            // If the driver is out of memory, skip this pass and try again in the next frame.
            if (objects.Values.IsOutOfMemory || (maxCount > 0 && SharedBuffers.IsOutOfMemory))
                return;
            Write(worldToScreen, Take(RowsPerMatrix));
            foreach (ref readonly var item in items)
            {
                // A mesh may have fewer indices than when the item was created. The driver doesn't check this.
                int count = Math.Min(item.Count, item.Mesh.IndexCount - item.First);
                if (count > 0)
                    Add(item, count, worldToScreen);
            }
        }
        finally
        {
            if (maxCount > 0)
                SharedBuffers.End();
            objects.Values.End();
        }
    }

    /// <summary>Removes the items, so that their objects can be garbage-collected.</summary>
    public void Clear()
    {
        batches.AsSpan(0, batchCount).Clear();
        batchCount = 0;
    }

    static bool IsCopied(Mesh mesh) => mesh.Live || mesh.VertexCount <= MaxVerticesToCopy;

    void Add(in DrawItem item, int count, in Matrix4x4 worldToScreen)
    {
        var program = gpu.GetProgram(item.Material.Shader);
        Find(item, mainTexture, out _, out var texture);
        var (from, to) = IsCopied(item.Mesh) ? GetVertexRange(item.Mesh, item.First, count) : default;

        // There is space for one vertex per index. Only meshes with many unused vertices need more.
        bool copied = to > 0 && to - from <= count;
        bool canAddItems = copied && !program.HasSharedValue(item.Values);
        int textureIndex = canAddItems && batchCount > 0 && batches[batchCount - 1].CanAdd(item)
            ? batches[batchCount - 1].GetTextureIndex(texture)
            : -1;
        if (textureIndex < 0)
        {
            if (batchCount == batches.Length)
                Array.Resize(ref batches, batchCount * 2);
            batches[batchCount++] = new GlBatch
            {
                Program = program,
                Item = item,
                FirstValue = valueCount,
                Copied = copied,
                Open = canAddItems,
                First = copied ? indexCount : item.First,
            };
            textureIndex = batches[batchCount - 1].GetTextureIndex(texture);
        }
        batches[batchCount - 1].Count += count;
        if (copied)
            Copy(item.Mesh.Vertices.AsSpan(from, to - from), item.Mesh.Indices.AsSpan(item.First, count), from);
        AddValues(item, program, textureIndex, worldToScreen);
    }

    void AddValues(in DrawItem item, GlProgram program, int textureIndex, in Matrix4x4 worldToScreen)
    {
        var values = Take(MatrixRows + program.OwnValues.Length);
        Write(item.World * worldToScreen, values);

        // This element isn't needed to transform vertices, so it contains the texture's index for the shader.
        Write(item.World with { M14 = textureIndex }, values[RowsPerMatrix..]);
        for (int i = 0; i < program.OwnValues.Length; i++)
        {
            var own = program.OwnValues[i];
            values[MatrixRows + i] = Find(item, own.Id, out var value, out _) ? value : own.Initial;
        }
    }

    Span<Vector4> Take(int rows)
    {
        valueCount += rows;
        return objects.Values.Take(rows);
    }

    static void Write(in Matrix4x4 matrix, Span<Vector4> rows) => MemoryMarshal.Write(MemoryMarshal.AsBytes(rows), matrix);

    /// <param name="first">The first vertex's index in its mesh. The indices also count from the start of the mesh.</param>
    void Copy(ReadOnlySpan<Vertex> vertices, ReadOnlySpan<uint> indices, int first)
    {
        vertices.CopyTo(SharedBuffers.Vertices.Take(vertices.Length));
        SharedBuffers.Objects.Take(vertices.Length).Fill(valueCount);
        uint shift = (uint)(vertexCount - first);
        var newIndices = SharedBuffers.Indices.Take(indices.Length);
        for (int i = 0; i < newIndices.Length; i++)
            newIndices[i] = indices[i] + shift;
        vertexCount += vertices.Length;
        indexCount += indices.Length;
    }

    /// <summary>Returns the range of vertices that a part of a mesh uses.</summary>
    static (int From, int To) GetVertexRange(Mesh mesh, int first, int count)
    {
        if (count == mesh.IndexCount)
            return (0, mesh.VertexCount);
        uint from = uint.MaxValue;
        uint to = 0;
        foreach (uint index in mesh.Indices.AsSpan(first, count))
            (from, to) = (Math.Min(from, index), Math.Max(to, index));
        return ((int)from, (int)to + 1);
    }

    /// <summary>Looks up a value in the item, the material and the global values, in this order.</summary>
    bool Find(in DrawItem item, int id, out Vector4 value, out Texture? texture)
    {
        if (item.Values != null && item.Values.TryGet(id, out value, out texture))
            return true;
        return item.Material.Values.TryGet(id, out value, out texture) || gpu.Globals.TryGet(id, out value, out texture);
    }
}
