using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Common buffers for parts of many meshes, whose corners know their objects.</summary>
sealed unsafe class GlCopies
{
    public GlCopies(GL gl)
    {
        Corners = new GlRing<Vertex>(gl);
        Objects = new GlRing<int>(gl);
        Indices = new GlRing<uint>(gl);
        Layout = gl.GenVertexArray();
        gl.BindVertexArray(Layout);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, Corners.Id);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, Indices.Id);
        GlMesh.SetLayout(gl, (uint)sizeof(Vertex));
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, Objects.Id);
        gl.VertexAttribIPointer(GlMesh.ObjectPlace, 1, VertexAttribIType.Int, sizeof(int), (void*)0);
        gl.EnableVertexAttribArray(GlMesh.ObjectPlace);
    }

    /// <summary>What OpenGL binds to draw them.</summary>
    public uint Layout { get; }

    public GlRing<Vertex> Corners { get; }

    /// <summary>Where the values of each corner's object begin. Filled just as the corners are, so that both have one place.</summary>
    public GlRing<int> Objects { get; }

    public GlRing<uint> Indices { get; }

    /// <inheritdoc cref="GlRing{T}.IsRefused"/>
    public bool IsRefused => Corners.IsRefused || Objects.IsRefused || Indices.IsRefused;

    /// <summary>Where the latest corners and indices begin.</summary>
    public (int Corner, int Index) First { get; private set; }

    /// <param name="most">As many corners and as many indices will come.</param>
    public void Begin(int most)
    {
        First = (Corners.Begin(most), Indices.Begin(most));
        Objects.Begin(most);
    }

    public void End()
    {
        Corners.End();
        Objects.End();
        Indices.End();
    }
}
