namespace Engine.Graphics;

[ForScripts]
public enum Blend : byte
{
    None,
    Alpha,
    Add,

    /// <summary>Darkens what is there. The shader's colour must be white where nothing shall change.</summary>
    Multiply,

    /// <summary>For colours already multiplied with their alpha, as a target has them that was cleared to nothing.</summary>
    Premultiplied,
}

/// <summary>Blending, depth and clipping of a draw: how its pixels meet those already there.</summary>
public readonly record struct DrawState(
    Blend Blend = Blend.Alpha, bool DepthTest = false, bool DepthWrite = false, bool CullBack = false, bool WriteColor = true)
{
    /// <summary>Without it, "new DrawState()" would be all zeros and draw nothing.</summary>
    public DrawState() : this(Blend.Alpha) { }
}
