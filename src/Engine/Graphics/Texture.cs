namespace Engine.Graphics;

[ForScripts]
public enum TextureKind : byte
{
    Color,

    /// <summary>With one byte per pixel, which shaders read as red.</summary>
    Mask,

    /// <summary>A target for drawing.</summary>
    Target,

    /// <summary>A target with a depth buffer.</summary>
    DepthTarget,

    /// <summary>With two bytes per pixel for brightness and alpha. Saves memory for large images without colours.</summary>
    Grey,
}

[ForScripts]
public enum TextureWrap : byte
{
    Clamp,
    Repeat,
}

[ForScripts]
public abstract class Texture : IDisposable
{
    bool released;

    public required IGpu Gpu { get; init; }

    public required int Width { get; init => field = AtLeastOne(value); }

    public required int Height { get; init => field = AtLeastOne(value); }

    public required TextureKind Kind { get; init; }

    public required TextureWrap Wrap { get; init; }

    /// <summary>Whether enlarged textures are interpolated.</summary>
    public required bool Smooth { get; init; }

    /// <summary>False after the texture was disposed or its window was closed.</summary>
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

    /// <summary>Creates mipmaps. Otherwise, the texture looks jagged when it is shown at a smaller size.</summary>
    public virtual void AddMipmaps() { }

    protected abstract void Release();

    static int AtLeastOne(int side) => side > 0
        ? side
        : throw new ArgumentException($"A texture can't be {side} pixels large");

    /// <summary>Throws if the area is outside the texture, or if there are too few pixels.</summary>
    internal static void Check(Box area, int width, int height, int bytesPerPixel, int bytes)
    {
        if (area.X < 0 || area.Y < 0 || area.X + area.Width > width || area.Y + area.Height > height)
            throw new ArgumentException($"{area} isn't within {width}x{height}");
        if (bytes < area.Width * area.Height * bytesPerPixel)
            throw new ArgumentException($"{bytes} bytes are too few for {area}");
    }
}
