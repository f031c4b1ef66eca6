namespace Engine.Graphics;

[ForScripts]
public enum Blend : byte
{
    None,
    Alpha,
    Add,

    /// <summary>Darkens the background. White doesn't change it.</summary>
    Multiply,

    /// <summary>For colours with premultiplied alpha, for example from a target that was cleared to transparent.</summary>
    Premultiplied,
}

/// <summary>How pixels are combined with those that are already in the target.</summary>
public readonly record struct DrawState(
    Blend Blend = Blend.Alpha, bool DepthTest = false, bool DepthWrite = false, bool CullBack = false, bool WriteColor = true)
{
    /// <summary>Required because "new DrawState()" would otherwise set all fields to zero and draw nothing.</summary>
    public DrawState() : this(Blend.Alpha) { }
}
