using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Buffers that many small meshes share. Each vertex has the index of its object's values.</summary>
sealed unsafe class GlSharedBuffers
{
    public GlSharedBuffers(GL gl)
    {
        Vertices = new GlRing<Vertex>(gl);
        Objects = new GlRing<int>(gl);
        Indices = new GlRing<uint>(gl);
        VertexArray = gl.GenVertexArray();
        gl.BindVertexArray(VertexArray);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, Vertices.Id);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, Indices.Id);
        GlMesh.SetLayout(gl, (uint)sizeof(Vertex));
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, Objects.Id);
        gl.VertexAttribIPointer(GlMesh.ObjectAttribute, 1, VertexAttribIType.Int, sizeof(int), (void*)0);
        gl.EnableVertexAttribArray(GlMesh.ObjectAttribute);
    }

    public uint VertexArray { get; }

    public GlRing<Vertex> Vertices { get; }

    /// <summary>
    /// For each vertex, the start of its object's values. Filled in parallel with <see cref="Vertices"/>, so that both have the
    /// same index.
    /// </summary>
    public GlRing<int> Objects { get; }

    public GlRing<uint> Indices { get; }

    /// <inheritdoc cref="GlRing{T}.IsOutOfMemory"/>
    public bool IsOutOfMemory => Vertices.IsOutOfMemory || Objects.IsOutOfMemory || Indices.IsOutOfMemory;

    /// <summary>The start of the latest vertices and indices.</summary>
    public (int Vertex, int Index) First { get; private set; }

    /// <param name="maxCount">The maximum number of vertices, and also of indices.</param>
    public void Begin(int maxCount)
    {
        First = (Vertices.Begin(maxCount), Indices.Begin(maxCount));
        Objects.Begin(maxCount);
        if (Vertices.IsOutOfMemory || Objects.IsOutOfMemory)
        {
            // Both must have the same index, so they start again together.
            Vertices.StartAgain();
            Objects.StartAgain();
        }
    }

    public void End()
    {
        Vertices.End();
        Objects.End();
        Indices.End();
    }
}
