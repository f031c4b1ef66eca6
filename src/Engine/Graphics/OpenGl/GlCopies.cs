using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Common buffers for parts of many meshes, whose corners know their objects.</summary>
sealed unsafe class GlCopies
{
    public GlCopies(GL gl)
    {
        Corners = new GlRing<Corner>(gl);
        Indices = new GlRing<uint>(gl);
        Layout = gl.GenVertexArray();
        gl.BindVertexArray(Layout);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, Corners.Id);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, Indices.Id);
        GlMesh.SetLayout(gl, (uint)sizeof(Corner));
        gl.VertexAttribIPointer(GlMesh.ObjectPlace, 1, VertexAttribIType.Int, (uint)sizeof(Corner), (void*)sizeof(Vertex));
        gl.EnableVertexAttribArray(GlMesh.ObjectPlace);
    }

    /// <summary>What OpenGL binds to draw them.</summary>
    public uint Layout { get; }

    public GlRing<Corner> Corners { get; }

    public GlRing<uint> Indices { get; }

    /// <summary>Where the latest corners and indices begin.</summary>
    public (int Corner, int Index) First { get; private set; }

    /// <param name="most">As many corners and as many indices will come.</param>
    public void Begin(int most) => First = (Corners.Begin(most), Indices.Begin(most));

    public void End()
    {
        Corners.End();
        Indices.End();
    }

    /// <param name="Object">Where the values of its object begin.</param>
    [StructLayout(LayoutKind.Sequential)]
    public readonly record struct Corner(Vertex Vertex, int Object);
}
