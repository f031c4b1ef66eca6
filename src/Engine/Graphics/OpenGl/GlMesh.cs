using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Vertices and indices in OpenGL's buffers.</summary>
sealed unsafe class GlMesh : IDisposable
{
    /// <summary>Where the vertex stage is told whose corner it is.</summary>
    public const int ObjectPlace = 3;

    readonly uint vertices;
    readonly uint indices;
    bool disposed;

    public GlMesh(GlGpu gpu)
    {
        Gpu = gpu;
        var gl = gpu.Gl;
        Layout = gl.GenVertexArray();
        vertices = gl.GenBuffer();
        indices = gl.GenBuffer();
        gl.BindVertexArray(Layout);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, vertices);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices);
        SetLayout(gl, (uint)sizeof(Vertex));
    }

    /// <summary>Its mesh was forgotten without being disposed of.</summary>
    ~GlMesh() => Gpu.DeleteLater(Dispose);

    public GlGpu Gpu { get; }

    /// <summary>What OpenGL binds to draw it.</summary>
    public uint Layout { get; }

    /// <summary>The version of the mesh that was uploaded.</summary>
    public int Version { get; private set; } = -1;

    /// <summary>Tells the bound layout where the bound buffer's vertices have their parts.</summary>
    /// <param name="size">From one vertex to the next.</param>
    public static void SetLayout(GL gl, uint size)
    {
        gl.VertexAttribPointer(0, 3, VertexAttribPointerType.Float, false, size, (void*)0);
        gl.VertexAttribPointer(1, 2, VertexAttribPointerType.Float, false, size, (void*)12);
        gl.VertexAttribPointer(2, 4, VertexAttribPointerType.UnsignedByte, true, size, (void*)20);
        for (uint i = 0; i < ObjectPlace; i++)
            gl.EnableVertexAttribArray(i);
    }

    /// <summary>Uploads new content and leaves this mesh bound.</summary>
    public void Fill(ReadOnlySpan<Vertex> newVertices, ReadOnlySpan<uint> newIndices, int version)
    {
        Gpu.Gl.BindVertexArray(Layout);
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
        Gpu.Gl.DeleteVertexArray(Layout);
        Gpu.Gl.DeleteBuffer(vertices);
        Gpu.Gl.DeleteBuffer(indices);
    }
}
