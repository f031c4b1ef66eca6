namespace Engine.Graphics;

public enum TextureKind : byte
{
    Color,

    /// <summary>One byte a pixel; shaders read it as red.</summary>
    Mask,

    /// <summary>Can be drawn to.</summary>
    Target,

    /// <summary>Can be drawn to, with a depth buffer.</summary>
    DepthTarget,
}

public enum TextureWrap : byte
{
    Clamp,
    Repeat,
}

/// <summary>A picture on the GPU.</summary>
public abstract class Texture : IDisposable
{
    public required int Width { get; init; }

    public required int Height { get; init; }

    public required TextureKind Kind { get; init; }

    public abstract void Dispose();
}
