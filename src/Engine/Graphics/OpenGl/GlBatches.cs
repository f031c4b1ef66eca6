using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine.Graphics.OpenGl;

/// <summary>
/// Puts the items of a pass into as few calls as their order allows. A call costs the driver more than hundreds of corners, so
/// meshes that are small or change all the time are copied into common buffers.
/// </summary>
sealed class GlBatches(GlGpu gpu)
{
    /// <summary>More at once would leave the processor's cache before they are uploaded.</summary>
    public const int MostItems = 512;

    /// <summary>A mesh with as few corners is copied even when it never changes.</summary>
    const int FewVertices = 32;

    /// <summary>Two matrices come before an object's own values.</summary>
    const int MatrixRows = 8;

    static readonly int mainTexture = ShaderValue.Number("_MainTex");

    readonly GlObjects objects = new(gpu);
    GlCopies.Corner[] corners = new GlCopies.Corner[1 << 14];
    uint[] indices = new uint[3 << 13];
    Vector4[] values = new Vector4[1 << 12];
    GlBatch[] batches = new GlBatch[16];
    int cornerCount;
    int indexCount;
    int valueCount;
    int batchCount;

    public ReadOnlySpan<GlBatch> All => batches.AsSpan(0, batchCount);

    /// <summary>Holds the copied items.</summary>
    public GlCopies Copies { get; } = new(gpu.Gl);

    /// <summary>Collects and uploads items, at most <see cref="MostItems"/>.</summary>
    public void Fill(ReadOnlySpan<DrawItem> items, in Matrix4x4 worldToScreen)
    {
        (cornerCount, indexCount, valueCount) = (0, 0, 0);
        foreach (ref readonly var item in items)
        {
            // A mesh may have shrunk since the item was made, and the driver doesn't check.
            int count = Math.Min(item.Count, item.Mesh.IndexCount - item.First);
            if (count > 0)
                Add(item, count, worldToScreen);
        }
        if (indexCount > 0)
            Copies.Fill(corners.AsSpan(0, cornerCount), indices.AsSpan(0, indexCount));
        objects.Fill(values.AsSpan(0, valueCount));
    }

    /// <summary>Whoever was drawn may be destroyed, and isn't kept in memory here.</summary>
    public void Clear()
    {
        batches.AsSpan(0, batchCount).Clear();
        batchCount = 0;
    }

    void Add(in DrawItem item, int count, in Matrix4x4 worldToScreen)
    {
        var program = gpu.ProgramOf(item.Material.Shader);
        Find(item, mainTexture, out _, out var picture);
        bool copied = item.Mesh.Live || item.Mesh.VertexCount <= FewVertices;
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
            Copy(item.Mesh, item.First, count);
        AddValues(item, program, number, worldToScreen);
    }

    void AddValues(in DrawItem item, GlProgram program, int picture, in Matrix4x4 worldToScreen)
    {
        Reserve(ref values, valueCount, MatrixRows + program.OwnValues.Length);
        Unsafe.As<Vector4, Matrix4x4>(ref values[valueCount]) = item.World * worldToScreen;
        Unsafe.As<Vector4, Matrix4x4>(ref values[valueCount + 4]) = item.World;
        values[valueCount + 4].W = picture;
        valueCount += MatrixRows;
        foreach (var own in program.OwnValues)
            values[valueCount++] = Find(item, own.Number, out var value, out _) ? value : own.Initial;
    }

    /// <summary>Copies a part of a mesh, with the corners that it uses.</summary>
    void Copy(Mesh mesh, int first, int count)
    {
        var part = mesh.Indices.AsSpan(first, count);
        var (from, to) = count == mesh.IndexCount ? (0, mesh.VertexCount) : CornersOf(part);
        Reserve(ref corners, cornerCount, to - from);
        Reserve(ref indices, indexCount, count);
        uint shift = (uint)(cornerCount - from);
        foreach (ref readonly var vertex in mesh.Vertices.AsSpan(from, to - from))
            corners[cornerCount++] = new GlCopies.Corner(vertex, valueCount);
        var copy = indices.AsSpan(indexCount, count);
        for (int i = 0; i < copy.Length; i++)
            copy[i] = part[i] + shift;
        indexCount += count;
    }

    static (int From, int To) CornersOf(ReadOnlySpan<uint> part)
    {
        uint from = uint.MaxValue;
        uint to = 0;
        foreach (uint corner in part)
            (from, to) = (Math.Min(from, corner), Math.Max(to, corner));
        return ((int)from, (int)to + 1);
    }

    static void Reserve<T>(ref T[] array, int count, int more)
    {
        if (array.Length < count + more)
            Array.Resize(ref array, Math.Max(array.Length * 2, count + more));
    }

    /// <summary>Takes a value from the slot, the material or the global ones, in this order.</summary>
    bool Find(in DrawItem item, int number, out Vector4 value, out Texture? texture)
    {
        if (item.Slot != null && item.Slot.TryGet(number, out value, out texture))
            return true;
        return item.Material.Values.TryGet(number, out value, out texture) || gpu.Globals.TryGet(number, out value, out texture);
    }
}
