using System.Numerics;
using System.Runtime.InteropServices;

namespace Engine.Graphics;

[StructLayout(LayoutKind.Sequential)]
public struct Vertex(Vector3 position, Vector2 uv, uint color = 0xFFFFFFFF)
{
    public Vector3 Position = position;

    /// <summary>0,0 is the picture's bottom left.</summary>
    public Vector2 Uv = uv;

    /// <summary>As <see cref="Color.Packed"/>.</summary>
    public uint Color = color;
}

/// <summary>A part of a mesh's indices that is drawn with a material of its own.</summary>
public readonly record struct SubMesh(int First, int Count);

/// <summary>
/// Triangles to draw, clockwise when seen from the front. Whoever changes the arrays calls <see cref="Changed"/>.
/// </summary>
/// <param name="live">Refilled nearly each frame: such meshes are uploaded together.</param>
[ForScripts]
public sealed class Mesh(bool live = false) : IDisposable
{
    public readonly bool Live = live;
    public Vertex[] Vertices = [];
    public uint[] Indices = [];
    public int VertexCount;
    public int IndexCount;

    /// <summary>Empty means one sub-mesh of all indices.</summary>
    public readonly List<SubMesh> SubMeshes = [];

    /// <summary>Set by the GPU layer, which keeps its buffers here.</summary>
    internal IDisposable? Buffers;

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

    /// <summary>Makes room for more and gives the index of the first new vertex.</summary>
    public int Reserve(int vertices, int indices)
    {
        if (Vertices.Length < VertexCount + vertices)
            Array.Resize(ref Vertices, Math.Max(VertexCount + vertices, Vertices.Length * 2));
        if (Indices.Length < IndexCount + indices)
            Array.Resize(ref Indices, Math.Max(IndexCount + indices, Indices.Length * 2));
        return VertexCount;
    }

    /// <summary>Adds a quad whose corners go round clockwise.</summary>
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

    /// <summary>Adds all triangles of another mesh as one sub-mesh.</summary>
    /// <param name="place">From the other mesh's space to this one's.</param>
    public void AddSubMesh(Mesh other, in Matrix4x4 place)
    {
        int first = Reserve(other.VertexCount, other.IndexCount);
        SubMeshes.Add(new SubMesh(IndexCount, other.IndexCount));
        foreach (var vertex in other.Vertices.AsSpan(0, other.VertexCount))
            Vertices[VertexCount++] = vertex with { Position = Vector3.Transform(vertex.Position, place) };
        foreach (uint index in other.Indices.AsSpan(0, other.IndexCount))
            Indices[IndexCount++] = (uint)first + index;
    }

    public void Dispose()
    {
        Buffers?.Dispose();
        Buffers = null;
    }
}
