using SkiaSharp;

namespace Engine.Graphics;

/// <summary>An image in memory, with rows from the top and 4 bytes per pixel. The alpha isn't premultiplied.</summary>
public sealed class Picture(int width, int height, byte[] pixels)
{
    /// <summary>
    /// The limit for width and height. Without it, a tiny damaged file could request more memory than there is.
    /// </summary>
    internal const int MaxSide = 8192;

    public int Width { get; } = width;

    public int Height { get; } = height;

    public byte[] Pixels { get; } = pixels;

    /// <summary>Decodes a PNG, JPEG or WebP file. If it is damaged, this logs an error and returns null.</summary>
    /// <param name="name">The file's name for the log.</param>
    public static Picture? Decode(ReadOnlySpan<byte> file, string name)
    {
        using var data = SKData.CreateCopy(file);
        using var codec = SKCodec.Create(data);
        if (codec == null)
        {
            Log.Error($"\"{name}\" isn't an image");
            return null;
        }
        if (Math.Max(codec.Info.Width, codec.Info.Height) > MaxSide)
        {
            Log.Error($"The image \"{name}\" is too large: {codec.Info.Width}x{codec.Info.Height}");
            return null;
        }
        var info = Describe(codec.Info.Width, codec.Info.Height);
        byte[] pixels = new byte[info.BytesSize];
        SKCodecResult result;
        unsafe
        {
            fixed (byte* start = pixels)
                result = codec.GetPixels(info, (nint)start);
        }
        if (result == SKCodecResult.Success)
            return new Picture(info.Width, info.Height, pixels);
        Log.Error($"The image \"{name}\" is damaged ({result})");
        return null;
    }

    /// <summary>Copies a texture from the GPU.</summary>
    /// <param name="texture">Null takes a screenshot of the window.</param>
    public static Picture Read(IGpu gpu, Texture? texture, Box area)
    {
        byte[] pixels = new byte[area.Width * area.Height * 4];
        gpu.Read(texture, area, pixels);
        return new Picture(area.Width, area.Height, pixels);
    }

    public Texture ToTexture(IGpu gpu, TextureWrap wrap = TextureWrap.Clamp, bool smooth = true) =>
        gpu.CreateTexture(Width, Height, TextureKind.Color, wrap, smooth, Pixels);

    /// <param name="area">Parts of the area outside the image are transparent.</param>
    public Picture Cut(Box area)
    {
        byte[] cut = new byte[area.Width * area.Height * 4];
        int from = Math.Max(area.X, 0);
        int length = Math.Min(area.X + area.Width, Width) - from;
        for (int y = Math.Max(area.Y, 0); length > 0 && y < Math.Min(area.Y + area.Height, Height); y++)
            Pixels.AsSpan((y * Width + from) * 4, length * 4).CopyTo(cut.AsSpan(((y - area.Y) * area.Width + from - area.X) * 4));
        return new Picture(area.Width, area.Height, cut);
    }

    public Picture Resize(int width, int height)
    {
        var (from, to) = (Describe(Width, Height), Describe(width, height));
        byte[] resized = new byte[to.BytesSize];
        unsafe
        {
            fixed (byte* source = Pixels, target = resized)
            {
                using var original = new SKPixmap(from, (nint)source);
                using var scaled = new SKPixmap(to, (nint)target);
                original.ScalePixels(scaled, new SKSamplingOptions(SKFilterMode.Linear));
            }
        }
        return new Picture(width, height, resized);
    }

    public byte[] ToPng()
    {
        unsafe
        {
            fixed (byte* start = Pixels)
            {
                using var map = new SKPixmap(Describe(Width, Height), (nint)start);
                using var png = map.Encode(SKPngEncoderOptions.Default);
                return png!.ToArray();
            }
        }
    }

    static SKImageInfo Describe(int width, int height) => new(width, height, SKColorType.Rgba8888, SKAlphaType.Unpremul);
}
