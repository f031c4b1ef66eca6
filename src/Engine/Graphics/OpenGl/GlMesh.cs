using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Vertices and indices in OpenGL's buffers.</summary>
sealed unsafe class GlMesh : IDisposable
{
    readonly uint layout;
    readonly uint vertices;
    readonly uint indices;
    bool disposed;

    public GlMesh(GlGpu gpu)
    {
        Gpu = gpu;
        var gl = gpu.Gl;
        layout = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        indices = gl.GenBuffer();
        Bind();
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        uint size = (uint)sizeof(Vertex);
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, (void*)0);
        gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, size, (void*)12);
        gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, size, (void*)20);
        for (uint i = 0; i < 3; i++)
            gl.EnableVertexAttribArray(i);
    }

    /// <summary>Its mesh was forgotten without being disposed of.</summary>
    ~GlMesh() => Gpu.DeleteLater(Dispose);

    public GlGpu Gpu { get; }

    /// <summary>The version of the mesh that was uploaded.</summary>
    public int Version { get; private set; } = -1;

    public void Bind() => Gpu.Gl.BindVertexArray(layout);

    /// <summary>Uploads new content and leaves this mesh bound.</summary>
    public void Fill(ReadOnlySpan<Vertex> newVertices, ReadOnlySpan<uint> newIndices, BufferUsageARB usage, int version = 0)
    {
        Bind();
        Gpu.Gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        Gpu.Gl.BufferData(BufferTargetARB.ArrayBuffer, newVertices, usage);
        Gpu.Gl.BufferData(BufferTargetARB.ElementArrayBuffer, newIndices, usage);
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
        Gpu.Gl.DeleteVertexArray(layout);
        Gpu.Gl.DeleteBuffer(vertices);
        Gpu.Gl.DeleteBuffer(indices);
    }
}
