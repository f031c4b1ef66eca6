using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Graphics;

[StructLayout(LayoutKind.Sequential)]
public struct Vertex(Vector3 position, Vector2 uv, uint color = 0xFFFFFFFF)
{
    public Vector3 Position = position;

    /// <summary>0,0 is the bottom left of the texture.</summary>
    public Vector2 Uv = uv;

    /// <summary>See <see cref="Color.Packed"/>.</summary>
    public uint Color = color;
}

/// <summary>A range of indices that can have its own material.</summary>
public readonly record struct SubMesh(int First, int Count);

/// <summary>A triangle mesh. Front faces are clockwise. Call <see cref="Changed"/> after modifying the arrays.</summary>
/// <param name="live">Whether the mesh changes in almost every frame. Such meshes are uploaded together.</param>
[ForScripts]
public sealed class Mesh(bool live = false) : IDisposable
{
    public readonly bool Live = live;
    public Vertex[] Vertices = [];
    public uint[] Indices = [];
    public int VertexCount;
    public int IndexCount;

    /// <summary>If empty, all indices form a single sub-mesh.</summary>
    public readonly List<SubMesh> SubMeshes = [];

    /// <summary>The mesh's copy on the GPU, created and updated by the <see cref="IGpu"/>.</summary>
    internal IDisposable? Buffers;

    /// <summary>Increased by each change, so that GPU buffers and bounds made from an older version are updated.</summary>
    public int Version { get; private set; }

    public int SubMeshCount => Math.Max(1, SubMeshes.Count);

    public void Changed() => Version++;

    public void Clear()
    {
        VertexCount = 0;
        IndexCount = 0;
        SubMeshes.Clear();
        Changed();
    }

    /// <summary>Makes room for more vertices and indices, and returns the index of the first new vertex.</summary>
    public int Reserve(int vertices, int indices)
    {
        if (Vertices.Length < VertexCount + vertices)
            Array.Resize(ref Vertices, Math.Max(VertexCount + vertices, Vertices.Length * 2));
        if (Indices.Length < IndexCount + indices)
            Array.Resize(ref Indices, Math.Max(IndexCount + indices, Indices.Length * 2));
        return VertexCount;
    }

    /// <summary>Adds a quad. Its corners must be in clockwise order.</summary>
    public void AddQuad(in Vertex a, in Vertex b, in Vertex c, in Vertex d)
    {
        int first = Reserve(4, 6);
        Vertices[first] = a;
        Vertices[first + 1] = b;
        Vertices[first + 2] = c;
        Vertices[first + 3] = d;
        ReadOnlySpan<byte> corners = [0, 1, 2, 0, 2, 3];
        for (int i = 0; i < 6; i++)
            Indices[IndexCount + i] = (uint)(first + corners[i]);
        VertexCount += 4;
        IndexCount += 6;
    }

    /// <summary>Adds the triangles of another mesh as a sub-mesh.</summary>
    /// <param name="transform">Transforms from the other mesh to this one.</param>
    public void AddSubMesh(Mesh other, in Matrix4x4 transform)
    {
        int first = Reserve(other.VertexCount, other.IndexCount);
        SubMeshes.Add(new SubMesh(IndexCount, other.IndexCount));
        foreach (var vertex in other.Vertices.AsSpan(0, other.VertexCount))
            Vertices[VertexCount++] = vertex with { Position = Vector3.Transform(vertex.Position, transform) };
        foreach (uint index in other.Indices.AsSpan(0, other.IndexCount))
            Indices[IndexCount++] = (uint)first + index;
    }

    public void Dispose()
    {
        Buffers?.Dispose();
        Buffers = null;
    }
}
