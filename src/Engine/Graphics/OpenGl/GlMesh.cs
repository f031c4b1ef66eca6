using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>A mesh in OpenGL buffers.</summary>
sealed unsafe class GlMesh : IDisposable
{
    /// <summary>The vertex attribute with the index at which the object's values start.</summary>
    public const int ObjectAttribute = 3;

    readonly uint vertices;
    readonly uint indices;
    bool disposed;

    public GlMesh(GlGpu gpu)
    {
        Gpu = gpu;
        var gl = gpu.Gl;
        VertexArray = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        indices = gl.GenBuffer();
        gl.BindVertexArray(VertexArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        SetLayout(gl, (uint)sizeof(Vertex));
    }

    /// <summary>Called if the mesh was garbage-collected without being disposed.</summary>
    ~GlMesh() => Gpu.DeleteLater(Dispose);

    public GlGpu Gpu { get; }

    public uint VertexArray { get; }

    /// <summary>The uploaded version of the mesh.</summary>
    public int Version { get; private set; } = -1;

    /// <summary>Defines the vertex attributes for the bound buffer.</summary>
    /// <param name="size">The size of a vertex in bytes.</param>
    public static void SetLayout(GL gl, uint size)
    {
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, (void*)0); // Position
        gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, size, (void*)12); // Texture coordinates
        gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, size, (void*)20); // Colour
        for (uint i = 0; i < ObjectAttribute; i++)
            gl.EnableVertexAttribArray(i);
    }

    /// <summary>Uploads new content. The mesh stays bound.</summary>
    public void Fill(ReadOnlySpan<Vertex> newVertices, ReadOnlySpan<uint> newIndices, int version)
    {
        Gpu.Gl.BindVertexArray(VertexArray);
        Gpu.Gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        Gpu.Gl.BufferData(BufferTargetARB.ArrayBuffer, newVertices, BufferUsageARB.StaticDraw);
        Gpu.Gl.BufferData(BufferTargetARB.ElementArrayBuffer, newIndices, BufferUsageARB.StaticDraw);
        Version = version;
    }

    public void Dispose()
    {
        if (disposed)
            return;
        disposed = true;
        GC.SuppressFinalize(this);
        if (Gpu.Closed)
            return;
        Gpu.Gl.DeleteVertexArray(VertexArray);
        Gpu.Gl.DeleteBuffer(vertices);
        Gpu.Gl.DeleteBuffer(indices);
    }
}
