using System.Numerics;
using System.Runtime.InteropServices;
using Engine.Graphics;

namespace Engine.Ui;

/// <summary>
/// Merges the meshes of an object and its children into a few draw calls, and reuses them until something other than the
/// object's position changes.
/// </summary>
sealed class DrawGroup(DisplayObject owner) : IDisposable
{
    /// <summary>The number of earlier batches that are searched for one with the same material.</summary>
    const int MaxSearchedBatches = 10;

    readonly Mesh mesh = new();
    readonly List<Piece> pieces = [];
    readonly List<Batch> batches = [];
    Look look = Look.Plain;

    public bool Dirty { get; set; } = true;

    /// <summary>Updates this group and those within it, if they changed.</summary>
    public void Update()
    {
        if (Dirty)
        {
            Dirty = false;
            pieces.Clear();
            batches.Clear();
            owner.AddToGroup(this, Matrix3x2.Identity, look);
            Build();
        }
        foreach (ref var batch in CollectionsMarshal.AsSpan(batches))
            batch.Inner?.Update();
    }

    public void Add(Mesh part, Rect bounds, UITexture? texture, Material material, in Matrix3x2 toGroup, Color tint)
    {
        var values = texture?.Whole.Values;
        int index = pieces.Count;
        pieces.Add(new Piece { Mesh = part, ToGroup = toGroup, Tint = tint.Packed, Next = -1 });
        var area = bounds.Transform(toGroup);
        var all = CollectionsMarshal.AsSpan(batches);
        // Use an earlier batch with the same material, unless a batch in between overlaps the mesh.
        for (int i = all.Length - 1; i >= Math.Max(0, all.Length - MaxSearchedBatches); i--)
        {
            ref var batch = ref all[i];
            if (batch.Inner != null || batch.Source != null)
                break;
            if (batch.Material == material && batch.Values == values)
            {
                CollectionsMarshal.AsSpan(pieces)[batch.LastPiece].Next = index;
                batch.LastPiece = index;
                batch.Area = batch.Area.Union(area);
                return;
            }
            if (batch.Area.Overlaps(area))
                break;
        }
        batches.Add(new Batch { Material = material, Values = values, Area = area, FirstPiece = index, LastPiece = index });
    }

    /// <summary>Adds a child with its own draw calls.</summary>
    public void Add(DrawGroup inner, in Matrix3x2 toGroup, in Look innerLook)
    {
        if (inner.look != innerLook)
        {
            inner.look = innerLook;
            inner.Dirty = true;
        }
        batches.Add(new Batch { Inner = inner, ToGroup = toGroup });
    }

    /// <summary>Adds an object that creates its draw calls in each frame.</summary>
    public void Add(IDrawSource source, in Matrix3x2 toGroup) =>
        batches.Add(new Batch { Source = source, ToGroup = toGroup });

    /// <summary>
    /// Adds the group's draw calls to the list. If the object is drawn to a texture first, only that texture is added.
    /// </summary>
    /// <param name="toScreen">Transforms from the owner's parent to pixels.</param>
    public void Emit(DrawCalls list, in Matrix3x2 toScreen, Box? clip)
    {
        var ownerToScreen = Snap(owner.Matrix * toScreen);
        if (owner.Painting is { } painting)
            list.Add(painting.Paint(this, owner.Size, To3D(ownerToScreen), clip, owner is Container { Round: true }));
        else
            EmitContent(list, ownerToScreen, clip);
    }

    public void EmitContent(DrawCalls list, in Matrix3x2 ownerToScreen, Box? clip)
    {
        if ((owner as Container)?.Clip is { } area)
        {
            var inner = ToBox(area.Transform(ownerToScreen));
            clip = clip is { } outer ? outer.Intersect(inner) : inner;
            if (clip.Value.Empty)
                return;
        }
        var world = To3D(ownerToScreen);
        foreach (ref var batch in CollectionsMarshal.AsSpan(batches))
        {
            if (batch.Inner != null)
            {
                batch.Inner.Emit(list, batch.ToGroup * ownerToScreen, clip);
                continue;
            }
            if (batch.Source != null)
            {
                list.Add(batch.Source, To3D(batch.ToGroup * ownerToScreen), clip);
                continue;
            }
            list.Add(new DrawItem
            {
                Mesh = mesh,
                First = batch.First,
                Count = batch.Count,
                Material = batch.Material,
                Values = batch.Values,
                World = world,
                Clip = clip,
            });
        }
    }

    public void Dispose() => mesh.Dispose();

    internal static Rect BoundsOf(Mesh mesh)
    {
        if (mesh.VertexCount == 0)
            return default;
        var min = new Vector3(float.MaxValue);
        var max = new Vector3(float.MinValue);
        foreach (ref var vertex in mesh.Vertices.AsSpan(0, mesh.VertexCount))
        {
            min = Vector3.Min(min, vertex.Position);
            max = Vector3.Max(max, vertex.Position);
        }
        return Rect.FromEdges(min.X, min.Y, max.X, max.Y);
    }

    void Build()
    {
        mesh.Clear();
        foreach (ref var batch in CollectionsMarshal.AsSpan(batches))
        {
            if (batch.Material == null)
                continue;
            batch.First = mesh.IndexCount;
            for (int i = batch.FirstPiece; i >= 0; i = pieces[i].Next)
                Append(CollectionsMarshal.AsSpan(pieces)[i]);
            batch.Count = mesh.IndexCount - batch.First;
        }
    }

    void Append(in Piece piece)
    {
        var from = piece.Mesh;
        int first = mesh.Reserve(from.VertexCount, from.IndexCount);
        var vertices = mesh.Vertices.AsSpan(first, from.VertexCount);
        from.Vertices.AsSpan(0, from.VertexCount).CopyTo(vertices);
        foreach (ref var vertex in vertices)
        {
            var at = Vector2.Transform(new Vector2(vertex.Position.X, vertex.Position.Y), piece.ToGroup);
            vertex.Position = new Vector3(at, 0);
            if (piece.Tint != uint.MaxValue)
                vertex.Color = Multiply(vertex.Color, piece.Tint);
        }
        var indices = mesh.Indices.AsSpan(mesh.IndexCount, from.IndexCount);
        for (int i = 0; i < indices.Length; i++)
            indices[i] = from.Indices[i] + (uint)first;
        mesh.VertexCount += from.VertexCount;
        mesh.IndexCount += from.IndexCount;
    }

    static uint Multiply(uint a, uint b)
    {
        uint result = 0;
        for (int shift = 0; shift < 32; shift += 8)
            result |= ((a >> shift & 255) * (b >> shift & 255) + 127) / 255 << shift;
        return result;
    }

    /// <summary>Rounds the position to whole pixels. Otherwise, text and thin lines would blur.</summary>
    static Matrix3x2 Snap(Matrix3x2 matrix)
    {
        if (matrix.M12 == 0 && matrix.M21 == 0)
            matrix.Translation = new Vector2(MathF.Round(matrix.M31), MathF.Round(matrix.M32));
        return matrix;
    }

    static Box ToBox(Rect area)
    {
        int x = (int)MathF.Round(area.X);
        int y = (int)MathF.Round(area.Y);
        return new Box(x, y, (int)MathF.Round(area.Right) - x, (int)MathF.Round(area.Bottom) - y);
    }

    static Matrix4x4 To3D(in Matrix3x2 matrix) => new(
        matrix.M11, matrix.M12, 0, 0, matrix.M21, matrix.M22, 0, 0, 0, 0, 1, 0, matrix.M31, matrix.M32, 0, 1);

    /// <summary>A mesh in a batch. <see cref="Next"/> is the index of the batch's next mesh, or -1.</summary>
    struct Piece
    {
        public Mesh Mesh;
        public Matrix3x2 ToGroup;
        public uint Tint;
        public int Next;
    }

    /// <summary>A draw call, an inner group, or an object with its own draw calls.</summary>
    struct Batch
    {
        public Material Material;
        public ShaderValues? Values;
        public Rect Area;
        public int FirstPiece;
        public int LastPiece;
        public int First;
        public int Count;
        public DrawGroup? Inner;
        public IDrawSource? Source;
        public Matrix3x2 ToGroup;
    }
}
