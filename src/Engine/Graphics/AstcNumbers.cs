namespace Engine.Graphics;

/// <summary>
/// Reads the compressed integers in ASTC blocks. Each sequence has a precision, which is an index into <see cref="ranges"/>.
/// The numbers are then scaled to the range of weights or colours.
/// </summary>
static class AstcNumbers
{
    /// <summary>The number of values per precision: a power of two (Bits), multiplied by 1, 3 or 5 (Base).</summary>
    static readonly (int Bits, int Base)[] ranges =
    [
        (1, 1), (0, 3), (2, 1), (0, 5), (1, 3), (3, 1), (1, 5), (2, 3), (4, 1), (2, 5), (3, 3), (5, 1), (3, 5), (4, 3), (6, 1),
        (4, 5), (5, 3), (7, 1), (5, 5), (6, 3), (8, 1),
    ];

    /// <summary>The highest precision.</summary>
    public static int MaxPrecision => ranges.Length - 1;

    public static int Bits(UInt128 block, int start, int count) => (int)(uint)(block >> start) & (1 << count) - 1;

    /// <summary>Returns the number of bits that a sequence occupies.</summary>
    public static int GetBitCount(int count, int precision)
    {
        var (bits, numberBase) = ranges[precision];
        return count * bits + numberBase switch
        {
            3 => (8 * count + 4) / 5,
            5 => (7 * count + 2) / 3,
            _ => 0,
        };
    }

    /// <summary>
    /// With base 3, the upper digits of five numbers share 8 bits. With base 5, those of three numbers share 7 bits. The
    /// shared bits are stored between the lower bits of the numbers.
    /// </summary>
    public static void ReadNumbers(UInt128 block, int start, int precision, Span<int> into)
    {
        var (bits, numberBase) = ranges[precision];

        // Ignore the bits after the sequence.
        int end = start + GetBitCount(into.Length, precision);
        block &= (UInt128.One << end) - 1;
        int[] shared = numberBase switch
        {
            3 => [2, 2, 1, 2, 1],
            5 => [3, 2, 2],
            _ => [0],
        };
        Span<int> upper = stackalloc int[5];
        for (int i = 0; i < into.Length; i += shared.Length)
        {
            int packed = 0;
            int at = 0;
            for (int j = 0; j < shared.Length; j++)
            {
                int low = start < end ? Bits(block, start, bits) : 0;
                start += bits;
                packed |= (start < end ? Bits(block, start, shared[j]) : 0) << at;
                start += shared[j];
                at += shared[j];
                if (i + j < into.Length)
                    into[i + j] = low;
            }
            if (numberBase == 3)
                UnpackBase3(packed, upper);
            else if (numberBase == 5)
                UnpackBase5(packed, upper);
            for (int j = 0; j < shared.Length && i + j < into.Length; j++)
                into[i + j] |= upper[j] << bits;
        }
    }

    /// <returns>From 0 to 64.</returns>
    public static int ScaleWeight(int number, int weightPrecision)
    {
        var (bits, numberBase) = ranges[weightPrecision];
        int scaled = (numberBase, bits) switch
        {
            (1, _) => Repeat(number, bits, 6),
            (3, 0) => (number * 63 + 1) / 2,
            (5, 0) => (number * 63 + 2) / 4,
            _ => Scale(number, bits, 7, (numberBase, bits) switch
            {
                (3, 1) => (50, ""),
                (5, 1) => (28, ""),
                (3, 2) => (23, "b000b0b"),
                (5, 2) => (13, "b0000b0"),
                _ => (11, "cb000cb"),
            }),
        };
        return scaled > 32 ? scaled + 1 : scaled;
    }

    public static int ScaleColor(int number, int colorPrecision)
    {
        var (bits, numberBase) = ranges[colorPrecision];
        return numberBase == 1 ? Repeat(number, bits, 8) : Scale(number, bits, 9, (numberBase, bits) switch
        {
            (3, 1) => (204, ""),
            (5, 1) => (113, ""),
            (3, 2) => (93, "b000b0bb0"),
            (5, 2) => (54, "b0000bb00"),
            (3, 3) => (44, "cb000cbcb"),
            (5, 3) => (26, "cb0000cbc"),
            (3, 4) => (22, "dcb000dcb"),
            (5, 4) => (13, "dcb0000dc"),
            (3, 5) => (11, "edcb000ed"),
            (5, 5) => (6, "edcb0000e"),
            _ => (5, "fedcb000f"),
        });
    }

    /// <summary>Unpacks five digits from 8 bits, as the format defines it.</summary>
    static void UnpackBase3(int packed, Span<int> numbers)
    {
        int rest = packed & 31;
        if ((packed >> 2 & 7) == 7)
        {
            rest = packed >> 3 & 28 | packed & 3;
            numbers[4] = numbers[3] = 2;
        }
        else if ((packed >> 5 & 3) == 3)
        {
            (numbers[4], numbers[3]) = (2, packed >> 7);
        }
        else
        {
            (numbers[4], numbers[3]) = (packed >> 7, packed >> 5 & 3);
        }
        if ((rest & 3) == 3)
            (numbers[2], numbers[1], numbers[0]) = (2, rest >> 4, rest >> 2 & 2 | rest >> 2 & 1 & ~(rest >> 3));
        else if ((rest >> 2 & 3) == 3)
            (numbers[2], numbers[1], numbers[0]) = (2, 2, rest & 3);
        else
            (numbers[2], numbers[1], numbers[0]) = (rest >> 4, rest >> 2 & 3, rest & 2 | rest & 1 & ~(rest >> 1));
    }

    /// <summary>Unpacks three digits from 7 bits, as the format defines it.</summary>
    static void UnpackBase5(int packed, Span<int> numbers)
    {
        int top = packed >> 5 & 3;
        int rest = packed & 31;
        if ((packed >> 1 & 3) == 3 && top == 0)
        {
            int odd = packed & 1;
            (numbers[2], numbers[1], numbers[0]) = (odd << 2 | (packed >> 4 & 1 & ~odd) << 1 | packed >> 3 & 1 & ~odd, 4, 4);
            return;
        }
        numbers[2] = top;
        if ((packed >> 1 & 3) == 3)
        {
            numbers[2] = 4;
            rest = packed & 24 | (~top & 3) << 1 | packed & 1;
        }
        (numbers[1], numbers[0]) = (rest & 7) == 5 ? (4, rest >> 3) : (rest >> 3, rest & 7);
    }

    /// <summary>Repeats the bits of a number until the given length is reached.</summary>
    static int Repeat(int number, int bits, int length)
    {
        int scaled = 0;
        for (int remaining = length; remaining > 0; remaining -= bits)
            scaled |= remaining >= bits ? number << remaining - bits : number >> bits - remaining;
        return scaled;
    }

    /// <param name="scheme">
    /// The factor for the upper digit, and the positions of the lower bits in the result. "b" stands for the second bit.
    /// </param>
    static int Scale(int number, int bits, int length, (int Factor, string Pattern) scheme)
    {
        int sum = (number >> bits) * scheme.Factor;
        for (int i = 0; i < scheme.Pattern.Length; i++)
        {
            if (scheme.Pattern[i] != '0')
                sum += (number >> scheme.Pattern[i] - 'a' & 1) << scheme.Pattern.Length - 1 - i;
        }
        int mirrored = -(number & 1) & (1 << length) - 1;
        return mirrored & 1 << length - 2 | (sum ^ mirrored) >> 2;
    }
}
