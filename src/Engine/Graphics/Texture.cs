namespace Engine.Graphics;

[ForScripts]
public enum TextureKind : byte
{
    Color,

    /// <summary>One byte a pixel; shaders read it as red.</summary>
    Mask,

    /// <summary>Can be drawn to.</summary>
    Target,

    /// <summary>Can be drawn to, with a depth buffer.</summary>
    DepthTarget,

    /// <summary>Two bytes a pixel, for large pictures without colours: how light it is, and its alpha.</summary>
    Grey,
}

[ForScripts]
public enum TextureWrap : byte
{
    Clamp,
    Repeat,
}

/// <summary>A picture on the GPU.</summary>
[ForScripts]
public abstract class Texture : IDisposable
{
    bool released;

    public required IGpu Gpu { get; init; }

    public required int Width { get; init => field = AtLeastOne(value); }

    public required int Height { get; init => field = AtLeastOne(value); }

    public required TextureKind Kind { get; init; }

    public required TextureWrap Wrap { get; init; }

    /// <summary>Enlarged without visible pixels.</summary>
    public required bool Smooth { get; init; }

    /// <summary>False once it was disposed of, or its window closed.</summary>
    public bool Alive => !released && !Gpu.Closed;

    public int BytesPerPixel => Kind switch
    {
        TextureKind.Mask => 1,
        TextureKind.Grey => 2,
        _ => 4,
    };

    public Box Area => new(0, 0, Width, Height);

    public void Dispose()
    {
        if (released)
            return;
        released = true;
        GC.SuppressFinalize(this);
        if (!Gpu.Closed)
            Release();
    }

    /// <summary>
    /// From now on it is drawn from smaller copies of itself where it is shown at less than its size, which would be jagged.
    /// </summary>
    public virtual void KeepSmallerCopies() { }

    protected abstract void Release();

    static int AtLeastOne(int side) => side > 0 ? side : throw new ArgumentException($"No picture is {side} pixels long");

    /// <summary>Refuses an area outside of a picture, or pixels that don't fill it.</summary>
    internal static void Check(Box area, int width, int height, int bytesPerPixel, int bytes)
    {
        if (area.X < 0 || area.Y < 0 || area.X + area.Width > width || area.Y + area.Height > height)
            throw new ArgumentException($"{area} isn't within {width}x{height}");
        if (bytes < area.Width * area.Height * bytesPerPixel)
            throw new ArgumentException($"{bytes} bytes are too few for {area}");
    }
}
