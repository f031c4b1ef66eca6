using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// Puts the items of a pass into as few calls as their order allows. A call costs the driver more than hundreds of corners, so
/// meshes that are small or change all the time are copied into common buffers.
/// </summary>
sealed class GlBatches(GlGpu gpu)
{
    /// <summary>A mesh with as few corners is copied even when it never changes.</summary>
    const int FewVertices = 32;

    /// <summary>Two matrices come before an object's own values.</summary>
    const int MatrixRows = 8;

    static readonly int mainTexture = ShaderValue.Number("_MainTex");

    readonly GlObjects objects = new(gpu);
    GlBatch[] batches = new GlBatch[16];
    int cornerCount;
    int indexCount;
    int valueCount;
    int batchCount;

    public ReadOnlySpan<GlBatch> All => batches.AsSpan(0, batchCount);

    /// <summary>Where the matrix from the world to the screen lies among the objects' values.</summary>
    public int WorldToScreen { get; private set; }

    /// <summary>Holds the copied items.</summary>
    public GlCopies Copies { get; } = new(gpu.Gl);

    /// <summary>Collects and uploads the items of a pass.</summary>
    public void Fill(ReadOnlySpan<DrawItem> items, in Matrix4x4 worldToScreen)
    {
        int most = 0;
        int rows = 4;
        foreach (ref readonly var item in items)
        {
            most += IsCopied(item.Mesh) ? item.Count : 0;
            rows += MatrixRows + gpu.ProgramOf(item.Material.Shader).OwnValues.Length;
        }
        if (most > 0)
            Copies.Begin(most);
        (cornerCount, indexCount) = (0, 0);
        WorldToScreen = valueCount = objects.Values.Begin(rows);
        try
        {
            // Better a picture without them than none ever again.
            if (objects.Values.IsRefused || (most > 0 && Copies.IsRefused))
                return;
            Write(worldToScreen, Take(4));
            foreach (ref readonly var item in items)
            {
                // A mesh may have shrunk since the item was made, and the driver doesn't check.
                int count = Math.Min(item.Count, item.Mesh.IndexCount - item.First);
                if (count > 0)
                    Add(item, count, worldToScreen);
            }
        }
        finally
        {
            if (most > 0)
                Copies.End();
            objects.Values.End();
        }
    }

    /// <summary>Whoever was drawn may be destroyed, and isn't kept in memory here.</summary>
    public void Clear()
    {
        batches.AsSpan(0, batchCount).Clear();
        batchCount = 0;
    }

    static bool IsCopied(Mesh mesh) => mesh.Live || mesh.VertexCount <= FewVertices;

    void Add(in DrawItem item, int count, in Matrix4x4 worldToScreen)
    {
        var program = gpu.ProgramOf(item.Material.Shader);
        Find(item, mainTexture, out _, out var picture);
        var (from, to) = IsCopied(item.Mesh) ? CornersOf(item.Mesh, item.First, count) : default;

        // There is room for as many corners as indices: only a mesh that hardly uses its corners has more.
        bool copied = to > 0 && to - from <= count;
        bool open = copied && !program.Shares(item.Slot);
        int number = open && batchCount > 0 && batches[batchCount - 1].Takes(item)
            ? batches[batchCount - 1].NumberOf(picture)
            : -1;
        if (number < 0)
        {
            if (batchCount == batches.Length)
                Array.Resize(ref batches, batchCount * 2);
            batches[batchCount++] = new GlBatch
            {
                Program = program,
                Item = item,
                Object = valueCount,
                Copied = copied,
                Open = open,
                First = copied ? indexCount : item.First,
            };
            number = batches[batchCount - 1].NumberOf(picture);
        }
        batches[batchCount - 1].Count += count;
        if (copied)
            Copy(item.Mesh.Vertices.AsSpan(from, to - from), item.Mesh.Indices.AsSpan(item.First, count), from);
        AddValues(item, program, number, worldToScreen);
    }

    void AddValues(in DrawItem item, GlProgram program, int picture, in Matrix4x4 worldToScreen)
    {
        var values = Take(MatrixRows + program.OwnValues.Length);
        Write(item.World * worldToScreen, values);
        Write(item.World with { M14 = picture }, values[4..]);
        for (int i = 0; i < program.OwnValues.Length; i++)
        {
            var own = program.OwnValues[i];
            values[MatrixRows + i] = Find(item, own.Number, out var value, out _) ? value : own.Initial;
        }
    }

    Span<Vector4> Take(int rows)
    {
        valueCount += rows;
        return objects.Values.Take(rows);
    }

    static void Write(in Matrix4x4 matrix, Span<Vector4> rows) => MemoryMarshal.Write(MemoryMarshal.AsBytes(rows), matrix);

    /// <param name="first">Of the corners in their mesh, which the indices count from its start.</param>
    void Copy(ReadOnlySpan<Vertex> corners, ReadOnlySpan<uint> indices, int first)
    {
        corners.CopyTo(Copies.Corners.Take(corners.Length));
        Copies.Objects.Take(corners.Length).Fill(valueCount);
        uint shift = (uint)(cornerCount - first);
        var newIndices = Copies.Indices.Take(indices.Length);
        for (int i = 0; i < newIndices.Length; i++)
            newIndices[i] = indices[i] + shift;
        cornerCount += corners.Length;
        indexCount += indices.Length;
    }

    /// <summary>The corners that a part of a mesh uses.</summary>
    static (int From, int To) CornersOf(Mesh mesh, int first, int count)
    {
        if (count == mesh.IndexCount)
            return (0, mesh.VertexCount);
        uint from = uint.MaxValue;
        uint to = 0;
        foreach (uint corner in mesh.Indices.AsSpan(first, count))
            (from, to) = (Math.Min(from, corner), Math.Max(to, corner));
        return ((int)from, (int)to + 1);
    }

    /// <summary>Takes a value from the slot, the material or the global ones, in this order.</summary>
    bool Find(in DrawItem item, int number, out Vector4 value, out Texture? texture)
    {
        if (item.Slot != null && item.Slot.TryGet(number, out value, out texture))
            return true;
        return item.Material.Values.TryGet(number, out value, out texture) || gpu.Globals.TryGet(number, out value, out texture);
    }
}
