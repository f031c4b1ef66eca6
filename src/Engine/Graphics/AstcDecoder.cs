using System.Buffers.Binary;
using static Engine.Graphics.AstcNumbers;

namespace Engine.Graphics;

/// <summary>
/// Decodes textures in the ASTC format: blocks of 16 bytes without a header, in rows from the top. HDR blocks and damaged
/// ones become magenta.
/// </summary>
/// <remarks>
/// A block contains a few pairs of colours and a coarse grid of weights. Each pixel belongs to one pair, and its weight
/// mixes the two colours. Colours are stored from the start of the block, and weights from its end with reversed bits. Both
/// use the encoding in <see cref="AstcNumbers"/>.
/// </remarks>
public static class AstcDecoder
{
    const int BlockBytes = 16;

    /// <summary>The width and height of a block in pixels. The packer only writes this size.</summary>
    const int BlockSize = 8;

    const int MaxWeights = 64;
    const int MaxColors = 18;

    const uint Magenta = 0xFFFF00FF;

    /// <returns>The pixels in RGBA format, with 4 bytes each.</returns>
    /// <exception cref="InvalidDataException">There are too few bytes for an image of this size.</exception>
    public static byte[] Decode(ReadOnlySpan<byte> file, int width, int height)
    {
        if (width is < 1 or > Picture.MaxSide || height is < 1 or > Picture.MaxSide)
            throw new InvalidDataException($"An image can't be {width} x {height} pixels large");
        int columns = (width + BlockSize - 1) / BlockSize;
        int rows = (height + BlockSize - 1) / BlockSize;
        if (file.Length < columns * rows * BlockBytes)
            throw new InvalidDataException($"{file.Length} bytes are too few for an image of {width} x {height} pixels");
        byte[] pixels = new byte[width * height * 4];
        var block = new uint[BlockSize * BlockSize];
        for (int i = 0; i < columns * rows; i++)
        {
            if (!TryRead(BinaryPrimitives.ReadUInt128LittleEndian(file[(i * BlockBytes)..]), block))
                block.AsSpan().Fill(Magenta);
            int left = i % columns * BlockSize;
            int top = i / columns * BlockSize;
            for (int y = 0; y < Math.Min(BlockSize, height - top); y++)
            {
                for (int x = 0; x < Math.Min(BlockSize, width - left); x++)
                    BinaryPrimitives.WriteUInt32LittleEndian(pixels.AsSpan(((top + y) * width + left + x) * 4), block[y * BlockSize + x]);
            }
        }
        return pixels;
    }

    static bool TryRead(UInt128 block, uint[] pixels)
    {
        if (Bits(block, 0, 9) == 0x1FC)
        {
            // The whole block has a single colour with 16 bits per channel. The upper 8 bits are sufficient.
            pixels.AsSpan().Fill(Pack(Bits(block, 72, 8), Bits(block, 88, 8), Bits(block, 104, 8), Bits(block, 120, 8)));
            return Bits(block, 9, 1) == 0;
        }
        if (!TryReadGrid(Bits(block, 0, 11), out int columns, out int rows, out int weightPrecision, out int planes))
            return false;
        int count = columns * rows * planes;
        if (columns > BlockSize || rows > BlockSize || count > MaxWeights)
            return false;
        int weightBits = GetBitCount(count, weightPrecision);
        if (weightBits is < 24 or > 96)
            return false;
        Span<int> weights = stackalloc int[count];
        ReadNumbers(Reverse(block), 0, weightPrecision, weights);
        for (int i = 0; i < count; i++)
            weights[i] = ScaleWeight(weights[i], weightPrecision);

        int end = 128 - weightBits;
        int pairs = Bits(block, 11, 2) + 1;
        Span<int> formats = stackalloc int[pairs];
        ReadFormats(block, formats, ref end);
        // One of the colour channels can have its own weights.
        int separateChannel = planes == 2 ? Bits(block, end -= 2, 2) : -1;
        if (pairs == 4 && planes == 2 || !TryReadColors(block, formats, end, out var colors))
            return false;

        int seed = pairs > 1 ? Bits(block, 13, 10) : 0;
        for (int y = 0; y < BlockSize; y++)
        {
            for (int x = 0; x < BlockSize; x++)
            {
                var (from, to) = colors[pairs > 1 ? GetPairIndex(seed, x, y, pairs) : 0];
                int weight = WeightAt(weights, x, y, columns, rows, planes, 0);
                int separateWeight = separateChannel < 0 ? weight : WeightAt(weights, x, y, columns, rows, planes, 1);
                pixels[y * BlockSize + x] = Pack(
                    Mix(from.R, to.R, separateChannel == 0 ? separateWeight : weight),
                    Mix(from.G, to.G, separateChannel == 1 ? separateWeight : weight),
                    Mix(from.B, to.B, separateChannel == 2 ? separateWeight : weight),
                    Mix(from.A, to.A, separateChannel == 3 ? separateWeight : weight));
            }
        }
        return true;
    }

    static uint Pack(int r, int g, int b, int a) => (uint)(r | g << 8 | b << 16 | a << 24);

    static int Mix(int from, int to, int weight) => (from * 257 * (64 - weight) + to * 257 * weight + 32) / 64 >> 8;

    static UInt128 Reverse(UInt128 block)
    {
        UInt128 reversed = 0;
        for (int i = 0; i < 128; i++)
            reversed = reversed << 1 | block >> i & 1;
        return reversed;
    }

    // Weights

    /// <summary>Reads the size of the grid and the precision of its weights. The format defines this order of bits.</summary>
    /// <param name="planes">The number of weights at each point of the grid: 1 or 2.</param>
    static bool TryReadGrid(int mode, out int columns, out int rows, out int weightPrecision, out int planes)
    {
        int a = mode >> 5 & 3;
        int b = mode >> 7 & 3;
        int highPrecision = mode >> 9 & 1;
        planes = (mode >> 10 & 1) + 1;
        int low = mode & 3;
        if (low != 0)
        {
            (columns, rows) = (mode >> 2 & 3) switch
            {
                0 => (b + 4, a + 2),
                1 => (b + 8, a + 2),
                2 => (a + 2, b + 8),
                _ => b < 2 ? (a + 2, b + 6) : (b, a + 2),
            };
        }
        else
        {
            low = mode >> 2 & 3;
            (columns, rows) = b switch
            {
                0 => (12, a + 2),
                1 => (a + 2, 12),
                2 => (a + 6, (mode >> 9) + 6),
                _ => a switch { 0 => (6, 10), 1 => (10, 6), _ => (0, 0) },
            };
            if (b == 2)
                (highPrecision, planes) = (0, 1);
        }
        weightPrecision = (low << 1 | mode >> 4 & 1) - 2 + 6 * highPrecision;
        return low != 0 && columns > 0;
    }

    /// <summary>Interpolates a pixel's weight between the points of the grid, with the rounding that the format defines.</summary>
    static int WeightAt(ReadOnlySpan<int> weights, int x, int y, int columns, int rows, int planes, int plane)
    {
        int scale = (1024 + BlockSize / 2) / (BlockSize - 1);
        int across = (scale * x * (columns - 1) + 32) >> 6;
        int down = (scale * y * (rows - 1) + 32) >> 6;
        int cell = (across >> 4) + (down >> 4) * columns;
        int right = across & 15;
        int below = down & 15;
        int both = (right * below + 8) >> 4;
        int sum = 8 + At(weights, cell) * (16 - right - below + both) + At(weights, cell + 1) * (right - both)
            + At(weights, cell + columns) * (below - both) + At(weights, cell + columns + 1) * both;
        return sum >> 4;

        // Weights beyond the edge have no influence.
        int At(ReadOnlySpan<int> all, int index) => index * planes + plane < all.Length ? all[index * planes + plane] : 0;
    }

    // Colours

    /// <summary>Reads the colour format of each pair. A format consists of a class and a variant with two bits.</summary>
    static void ReadFormats(UInt128 block, Span<int> formats, ref int end)
    {
        if (formats.Length == 1)
        {
            formats[0] = Bits(block, 13, 4);
            return;
        }
        int all = Bits(block, 23, 6);
        int lowestClass = (all & 3) - 1;
        if (lowestClass < 0)
        {
            formats.Fill(all >> 2);
            return;
        }

        // The remaining bits are stored before the weights.
        int more = 3 * formats.Length - 4;
        end -= more;
        all |= Bits(block, end, more) << 6;
        for (int i = 0; i < formats.Length; i++)
        {
            int formatClass = lowestClass + (all >> 2 + i & 1);
            int variant = all >> 2 + formats.Length + 2 * i & 3;
            formats[i] = formatClass << 2 | variant;
        }
    }

    static bool TryReadColors(UInt128 block, ReadOnlySpan<int> formats, int end, out (Rgba From, Rgba To)[] colors)
    {
        colors = new (Rgba, Rgba)[formats.Length];
        int start = formats.Length == 1 ? 17 : 29;
        int count = 0;
        foreach (int format in formats)
            count += GetValueCount(format);

        // The precision is the highest one for which all colour values fit into the block.
        int colorPrecision = MaxPrecision;
        while (colorPrecision >= 4 && GetBitCount(count, colorPrecision) > end - start)
            colorPrecision--;
        if (count > MaxColors || colorPrecision < 4)
            return false;
        Span<int> numbers = stackalloc int[count];
        ReadNumbers(block, start, colorPrecision, numbers);
        for (int i = 0; i < count; i++)
            numbers[i] = ScaleColor(numbers[i], colorPrecision);
        int next = 0;
        for (int i = 0; i < formats.Length; i++)
        {
            if (ReadPair(formats[i], numbers[next..]) is not { } pair)
                return false;
            colors[i] = pair;
            next += GetValueCount(formats[i]);
        }
        return true;
    }

    static int GetValueCount(int format) => (format >> 2) * 2 + 2;

    /// <returns>Null for HDR formats.</returns>
    static (Rgba From, Rgba To)? ReadPair(int format, ReadOnlySpan<int> v)
    {
        switch (format)
        {
            case 0: // Two grey tones
                return (new(v[0], v[0], v[0], 255), new(v[1], v[1], v[1], 255));
            case 1: // A grey tone and a difference
                int dark = v[0] >> 2 | v[1] & 0xC0;
                int light = Math.Min(dark + (v[1] & 0x3F), 255);
                return (new(dark, dark, dark, 255), new(light, light, light, 255));
            case 4: // Two grey tones with alpha
                return (new(v[0], v[0], v[0], v[2]), new(v[1], v[1], v[1], v[3]));
            case 5: // A grey tone with alpha, and differences
                var (grey, lighter) = Split(v[0], v[1]);
                var (alpha, moreAlpha) = Split(v[2], v[3]);
                return (new(grey, grey, grey, alpha),
                    new Rgba(grey + lighter, grey + lighter, grey + lighter, alpha + moreAlpha).Clamp());
            case 6 or 10: // A colour, and a factor that darkens it
                var (first, second) = format == 6 ? (255, 255) : (v[4], v[5]);
                return (new(v[0] * v[3] >> 8, v[1] * v[3] >> 8, v[2] * v[3] >> 8, first), new(v[0], v[1], v[2], second));
            case 8 or 12: // Two colours
                var from = new Rgba(v[0], v[2], v[4], format == 8 ? 255 : v[6]);
                var to = new Rgba(v[1], v[3], v[5], format == 8 ? 255 : v[7]);
                return to.Sum >= from.Sum ? (from, to) : (to.Contract(), from.Contract());
            case 9 or 13: // A colour and differences
                var (r, moreR) = Split(v[0], v[1]);
                var (g, moreG) = Split(v[2], v[3]);
                var (b, moreB) = Split(v[4], v[5]);
                var (a, moreA) = format == 9 ? (255, 0) : Split(v[6], v[7]);
                var baseColor = new Rgba(r, g, b, a);
                var offsetColor = new Rgba(r + moreR, g + moreG, b + moreB, a + moreA);
                return moreR + moreG + moreB >= 0
                    ? (baseColor, offsetColor.Clamp())
                    : (offsetColor.Contract().Clamp(), baseColor.Contract());
            default:
                return null;
        }
    }

    /// <summary>Splits two bytes into a colour with 8 bits and a signed difference with 6 bits.</summary>
    static (int Color, int Difference) Split(int color, int difference) =>
        (color >> 1 | difference & 0x80, (difference >> 1 & 0x3F ^ 0x20) - 0x20);

    /// <summary>Returns the index of a pixel's colour pair. The format computes it from a hash of the seed.</summary>
    static int GetPairIndex(int seed, int x, int y, int pairs)
    {
        uint hash = (uint)(seed + (pairs - 1) * 1024);
        hash ^= hash >> 15;
        hash -= hash << 17;
        hash += hash << 7;
        hash += hash << 4;
        hash ^= hash >> 5;
        hash += hash << 16;
        hash ^= hash >> 7;
        hash ^= hash >> 3;
        hash ^= hash << 6;
        hash ^= hash >> 17;

        int wide = (seed & 2) != 0 ? 4 : 5;
        int narrow = pairs == 3 ? 6 : 5;
        var (acrossShift, downShift) = (seed & 1) != 0 ? (wide, narrow) : (narrow, wide);
        int best = 0;
        int highest = -1;
        for (int i = 0; i < pairs; i++)
        {
            int across = (int)(hash >> 8 * i & 15);
            int down = (int)(hash >> 8 * i + 4 & 15);
            int height = (across * across >> acrossShift) * x + (down * down >> downShift) * y + (int)(hash >> 14 - 4 * i) & 63;
            if (height > highest)
                (best, highest) = (i, height);
        }
        return best;
    }

    readonly record struct Rgba(int R, int G, int B, int A)
    {
        public int Sum => R + G + B;

        public Rgba Clamp() => new(Math.Clamp(R, 0, 255), Math.Clamp(G, 0, 255), Math.Clamp(B, 0, 255), Math.Clamp(A, 0, 255));

        /// <summary>Undoes the encoding of almost grey colours, which are stored with an increased blue channel.</summary>
        public Rgba Contract() => new(R + B >> 1, G + B >> 1, B, A);
    }
}
