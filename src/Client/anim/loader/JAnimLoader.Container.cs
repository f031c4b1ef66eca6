using Dxt;
using Engine;
using Engine.Display;
using Engine.Graphics;

namespace Game;

public sealed partial class JAnimLoader
{
    const string ContainerMark = "JTEX";
    const int MaxSide = 1024;

    /// <summary>
    /// For scripts: reads the first usable image from a container that has the same image in several sizes. Null if all are empty, too
    /// large or damaged, or if the format isn't supported.
    /// </summary>
    /// <exception cref="InvalidDataException">The file is damaged.</exception>
    public static Texture? LoadTexture2DFromWexaTex(JAnimFileItem file)
    {
        if (!file.TryReadMark(ContainerMark))
            return null;
        uint head = file.ReadUInt32();
        uint format = head >> 4 & 31;
        var sizes = new (int Width, int Height, int Bytes)[head >> 13 & 31];
        foreach (ref var size in sizes.AsSpan())
        {
            size.Width = file.ReadUInt16();
            size.Height = file.ReadUInt16();
            file.Skip(2);
            size.Bytes = file.ReadInt32();
        }
        foreach (var (width, height, bytes) in sizes)
        {
            byte[] packed = file.ReadBytes(bytes);
            if (width is 0 or > MaxSide || height is 0 or > MaxSide)
            {
                Log.Warning($"LoadTexture2DFromWexaTex {width},{height}");
                continue;
            }
            if (format is not (1 or 2))
                return null;
            if (Decompress(format, width, height, packed) is { } texture)
                return texture;
        }
        return null;
    }

    /// <summary>For scripts: the texture format for a format number of a container.</summary>
    public static TextureFormat GetTextureFormat(int format) => format switch
    {
        0 => TextureFormat.DXT1,
        1 or 2 => TextureFormat.DXT5, // 1 is DXT3, which has no value of its own
        12 => TextureFormat.PVRTC_RGB4,
        13 => TextureFormat.PVRTC_RGB2,
        14 => TextureFormat.PVRTC_RGBA4,
        15 => TextureFormat.PVRTC_RGBA2,
        17 => TextureFormat.ETC_RGB4,
        18 => TextureFormat.ETC2_RGBA8,
        19 => TextureFormat.ASTC_RGBA_4x4,
        _ => TextureFormat.ARGB32,
    };

    static Texture? Decompress(uint format, int width, int height, byte[] packed)
    {
        byte[] pixels = new byte[width * height * 4];
        try
        {
            if (format == 1)
                DxtDecoder.DecompressDXT3(packed, width, height, pixels);
            else
                DxtDecoder.DecompressDXT5(packed, width, height, pixels);
        }
        catch (InvalidDataException e)
        {
            Log.Error($"LoadTexture2DFromWexaTex Error {width}x{height},{e.Message}");
            return null;
        }

        // The decoder writes blue first, but textures start with red.
        for (int i = 0; i < pixels.Length; i += 4)
            (pixels[i], pixels[i + 2]) = (pixels[i + 2], pixels[i]);
        return Screen.Gpu.CreateTexture(width, height, TextureKind.Color, TextureWrap.Clamp, smooth: true, pixels);
    }
}
