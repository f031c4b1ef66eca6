using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>The values of all objects of a pass, where every vertex stage finds them.</summary>
sealed class GlObjects
{
    readonly GL gl;
    readonly uint buffer;

    public GlObjects(GlGpu gpu)
    {
        gl = gpu.Gl;
        buffer = gl.GenBuffer();
        gl.BindBuffer(BufferTargetARB.TextureBuffer, buffer);

        // Stays bound for ever, as nothing else is read there.
        gl.ActiveTexture(TextureUnit.Texture0 + GlGpu.ObjectsUnit);
        gl.BindTexture(TextureTarget.TextureBuffer, gl.GenTexture());
        gl.TexBuffer(TextureTarget.TextureBuffer, SizedInternalFormat.Rgba32f, buffer);
    }

    public void Fill(ReadOnlySpan<Vector4> values)
    {
        gl.BindBuffer(BufferTargetARB.TextureBuffer, buffer);
        gl.BufferData(BufferTargetARB.TextureBuffer, values, BufferUsageARB.StreamDraw);
    }
}
