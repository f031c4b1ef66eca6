using System.Numerics;
using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>The buffer with the transforms and values of all objects in a pass.</summary>
sealed class GlObjects
{
    public GlObjects(GlGpu gpu)
    {
        var gl = gpu.Gl;
        Values = new GlRing<Vector4>(gl);
        gl.BindBuffer(BufferTargetARB.TextureBuffer, Values.Id);

        // Stays bound permanently, because this unit isn't used for anything else.
        gl.ActiveTexture(TextureUnit.Texture0 + GlGpu.ObjectsUnit);
        gl.BindTexture(TextureTarget.TextureBuffer, gl.GenTexture());
        gl.TexBuffer(TextureTarget.TextureBuffer, SizedInternalFormat.Rgba32f, Values.Id);
    }

    public GlRing<Vector4> Values { get; }
}
