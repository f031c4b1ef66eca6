using Silk.NET.OpenGL;

namespace Engine.Graphics.OpenGl;

/// <summary>Changes OpenGL's state, but only if it differs from the current one.</summary>
sealed class GlState(GL gl)
{
    DrawState? current;

    /// <param name="clip">Null disables clipping.</param>
    /// <param name="height">The height of the target. Required because OpenGL's y-axis points up.</param>
    public void SetClip(Box? clip, int height)
    {
        SetEnabled(EnableCap.ScissorTest, clip != null);
        if (clip is { } box)
            gl.Scissor(box.X, height - box.Y - box.Height, (uint)Math.Max(0, box.Width), (uint)Math.Max(0, box.Height));
    }

    public void Set(DrawState state)
    {
        if (state == current)
            return;
        current = state;
        SetBlend(state.Blend);
        SetEnabled(EnableCap.DepthTest, state.DepthTest || state.DepthWrite);
        gl.DepthFunc(state.DepthTest ? DepthFunction.Lequal : DepthFunction.Always);
        gl.DepthMask(state.DepthWrite);
        gl.ColorMask(state.WriteColor, state.WriteColor, state.WriteColor, state.WriteColor);
        SetEnabled(EnableCap.CullFace, state.CullBack);
        gl.FrontFace(FrontFaceDirection.CW);
    }

    void SetBlend(Blend blend)
    {
        SetEnabled(EnableCap.Blend, blend != Blend.None);
        var (source, destination) = blend switch
        {
            Blend.Add => (BlendingFactor.SrcAlpha, BlendingFactor.One),
            Blend.Multiply => (BlendingFactor.DstColor, BlendingFactor.Zero),
            Blend.Premultiplied => (BlendingFactor.One, BlendingFactor.OneMinusSrcAlpha),
            _ => (BlendingFactor.SrcAlpha, BlendingFactor.OneMinusSrcAlpha),
        };

        // Light and shadows must not make a transparent target more opaque. Only colours that cover the target do.
        bool covers = blend is Blend.Alpha or Blend.Premultiplied;
        gl.BlendFuncSeparate(source, destination,
            covers ? BlendingFactor.One : BlendingFactor.Zero, covers ? BlendingFactor.OneMinusSrcAlpha : BlendingFactor.One);
    }

    void SetEnabled(EnableCap capability, bool on)
    {
        if (on)
            gl.Enable(capability);
        else
            gl.Disable(capability);
    }
}
