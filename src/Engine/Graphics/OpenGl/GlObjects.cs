using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>The values of all objects of a pass, where every vertex stage finds them.</summary>
sealed class GlObjects
{
    public GlObjects(GlGpu gpu)
    {
        var gl = gpu.Gl;
        Values = new GlRing<Vector4>(gl);
        gl.BindBuffer(BufferTargetARB.TextureBuffer, Values.Id);

        // Stays bound for ever, as nothing else is read there.
        gl.ActiveTexture(TextureUnit.Texture0 + GlGpu.ObjectsUnit);
        gl.BindTexture(TextureTarget.TextureBuffer, gl.GenTexture());
        gl.TexBuffer(TextureTarget.TextureBuffer, SizedInternalFormat.Rgba32f, Values.Id);
    }

    public GlRing<Vector4> Values { get; }
}
