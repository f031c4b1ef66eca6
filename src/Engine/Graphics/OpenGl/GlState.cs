using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Where and how drawn pixels arrive; tells OpenGL only what changes.</summary>
sealed class GlState(GL gl)
{
    DrawState? current;

    /// <param name="clip">Null is everywhere.</param>
    /// <param name="height">Of the target, as OpenGL counts from its bottom.</param>
    public void SetClip(Box? clip, int height)
    {
        Switch(EnableCap.ScissorTest, clip != null);
        if (clip is { } box)
            gl.Scissor(box.X, height - box.Y - box.Height, (uint)Math.Max(0, box.Width), (uint)Math.Max(0, box.Height));
    }

    public void Set(DrawState wanted)
    {
        if (wanted == current)
            return;
        current = wanted;
        SetBlend(wanted.Blend);
        Switch(EnableCap.DepthTest, wanted.DepthTest || wanted.DepthWrite);
        gl.DepthFunc(wanted.DepthTest ? DepthFunction.Lequal : DepthFunction.Always);
        gl.DepthMask(wanted.DepthWrite);
        gl.ColorMask(wanted.WriteColor, wanted.WriteColor, wanted.WriteColor, wanted.WriteColor);
        Switch(EnableCap.CullFace, wanted.CullBack);
        gl.FrontFace(FrontFaceDirection.CW);
    }

    void SetBlend(Blend blend)
    {
        Switch(EnableCap.Blend, blend != Blend.None);
        var (drawn, there) = blend switch
        {
            Blend.Add => (BlendingFactor.SrcAlpha, BlendingFactor.One),
            Blend.Multiply => (BlendingFactor.DstColor, BlendingFactor.Zero),
            Blend.Premultiplied => (BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha),
            _ => (BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha),
        };

        // A target is as opaque as what covers it; light and shade cover nothing.
        bool covers = blend is Blend.Alpha or Blend.Premultiplied;
        gl.BlendFuncSeparate(drawn, there,
            covers ? BlendingFactor.One : BlendingFactor.Zero, covers ? BlendingFactor.OneMinusSrcAlpha : BlendingFactor.One);
    }

    void Switch(EnableCap what, bool on)
    {
        if (on)
            gl.Enable(what);
        else
            gl.Disable(what);
    }
}
