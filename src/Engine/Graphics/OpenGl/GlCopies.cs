using System.Runtime.InteropServices;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Common buffers for parts of many meshes, whose corners know their objects.</summary>
sealed unsafe class GlCopies
{
    readonly GlRing<Corner> corners;
    readonly GlRing<uint> indices;

    public GlCopies(GL gl)
    {
        corners = new GlRing<Corner>(gl);
        indices = new GlRing<uint>(gl);
        Layout = gl.GenVertexArray();
        gl.BindVertexArray(Layout);
        gl.BindBuffer(BufferTargetARB.ArrayBuffer, corners.Id);
        gl.BindBuffer(BufferTargetARB.ElementArrayBuffer, indices.Id);
        GlMesh.SetLayout(gl, (uint)sizeof(Corner));
        gl.VertexAttribIPointer(GlMesh.ObjectPlace, 1, VertexAttribIType.Int, (uint)sizeof(Corner), (void*)sizeof(Vertex));
        gl.EnableVertexAttribArray(GlMesh.ObjectPlace);
    }

    /// <summary>What OpenGL binds to draw them.</summary>
    public uint Layout { get; }

    /// <summary>Where the latest corners and indices begin.</summary>
    public (int Corner, int Index) First { get; private set; }

    public void Fill(ReadOnlySpan<Corner> newCorners, ReadOnlySpan<uint> newIndices) =>
        First = (corners.Write(newCorners), indices.Write(newIndices));

    /// <param name="Object">Where the values of its object begin.</param>
    [StructLayout(LayoutKind.Sequential)]
    public readonly record struct Corner(Vertex Vertex, int Object);
}
