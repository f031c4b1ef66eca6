using System.Buffers.Binary;

namespace Dxt;

/// <summary>
/// Decompresses images that are stored in blocks of 4 x 4 pixels. Each pixel of the output has four bytes: blue, green, red
/// and alpha. Rows start at the top. Input that is too short throws an <see cref="InvalidDataException"/>.
/// </summary>
public static class DxtDecoder
{
    const int ColorBytes = 8;

    public static void DecompressDXT1(byte[] input, int width, int height, byte[] output) =>
        Decompress(input, width, height, output, alphaBytes: 0, static (_, _) => 255);

    public static void DecompressDXT3(byte[] input, int width, int height, byte[] output) =>
        Decompress(input, width, height, output, alphaBytes: 8, static (block, pixel) =>
            (byte)((BinaryPrimitives.ReadUInt64LittleEndian(block) >> 4 * pixel & 15) * 17));

    public static void DecompressDXT5(byte[] input, int width, int height, byte[] output) =>
        Decompress(input, width, height, output, alphaBytes: 8, InterpolateAlpha);

    /// <summary>Converts a colour with 16 bits to 8 bits per channel.</summary>
    public static void Rgb565(ushort color, out byte r, out byte g, out byte b)
    {
        int red = color >> 11;
        int green = color >> 5 & 63;
        int blue = color & 31;
        r = (byte)(red << 3 | red >> 2);
        g = (byte)(green << 2 | green >> 4);
        b = (byte)(blue << 3 | blue >> 2);
    }

    public static uint Color(byte r, byte g, byte b, byte a) => (uint)(b | g << 8 | r << 16 | a << 24);

    delegate byte ReadAlpha(ReadOnlySpan<byte> block, int pixel);

    /// <param name="alphaBytes">The size of the alpha values in front of each block's colours.</param>
    static void Decompress(byte[] input, int width, int height, byte[] output, int alphaBytes, ReadAlpha alpha)
    {
        int columns = (width + 3) / 4;
        int blockBytes = alphaBytes + ColorBytes;
        if ((long)columns * ((height + 3) / 4) * blockBytes > input.Length || (long)width * height * 4 > output.Length)
            throw new InvalidDataException($"A picture of {width} x {height} doesn't fit {input.Length} bytes");
        Span<uint> colors = stackalloc uint[4];
        for (int y = 0; y < height; y++)
        {
            for (int x = 0; x < width; x++)
            {
                var block = input.AsSpan((y / 4 * columns + x / 4) * blockBytes, blockBytes);
                int pixel = y % 4 * 4 + x % 4;
                ReadColors(block[alphaBytes..], colors, canBeTransparent: alphaBytes == 0);
                uint color = colors[(int)(BinaryPrimitives.ReadUInt32LittleEndian(block[(alphaBytes + 4)..]) >> 2 * pixel & 3)];
                if (alphaBytes > 0)
                    color = color & 0xFFFFFF | (uint)alpha(block, pixel) << 24;
                BinaryPrimitives.WriteUInt32LittleEndian(output.AsSpan((y * width + x) * 4), color);
            }
        }
    }

    /// <summary>A block stores two colours. The others are between them.</summary>
    /// <param name="canBeTransparent">The last colour can be transparent, depending on the order of the first two.</param>
    static void ReadColors(ReadOnlySpan<byte> block, Span<uint> colors, bool canBeTransparent)
    {
        ushort first = BinaryPrimitives.ReadUInt16LittleEndian(block);
        ushort second = BinaryPrimitives.ReadUInt16LittleEndian(block[2..]);
        bool isTransparent = canBeTransparent && first <= second;
        colors[0] = Mix(first, second, 1, 0);
        colors[1] = Mix(first, second, 0, 1);
        colors[2] = isTransparent ? Mix(first, second, 1, 1) : Mix(first, second, 2, 1);
        colors[3] = isTransparent ? 0 : Mix(first, second, 1, 2);
    }

    static uint Mix(ushort first, ushort second, int firstParts, int secondParts)
    {
        Rgb565(first, out byte r1, out byte g1, out byte b1);
        Rgb565(second, out byte r2, out byte g2, out byte b2);
        return Color(Part(r1, r2), Part(g1, g2), Part(b1, b2), 255);

        byte Part(byte a, byte b) => (byte)((a * firstParts + b * secondParts) / (firstParts + secondParts));
    }

    static byte InterpolateAlpha(ReadOnlySpan<byte> block, int pixel)
    {
        int first = block[0];
        int second = block[1];
        int code = (int)(BinaryPrimitives.ReadUInt64LittleEndian(block) >> 16 + 3 * pixel & 7);
        return (byte)((code, first > second) switch
        {
            (0, _) => first,
            (1, _) => second,
            (_, true) => (first * (8 - code) + second * (code - 1)) / 7,
            (6, _) => 0,
            (7, _) => 255,
            _ => (first * (6 - code) + second * (code - 1)) / 5,
        });
    }
}
