namespace Engine.Graphics;

/// <summary>
/// The numbers in blocks of the format ASTC. They have as many steps as there was room for; how many is told by the place in
/// <see cref="steps"/>. To be of use they are widened to the range of a weight or of a colour.
/// </summary>
static class AstcNumbers
{
    /// <summary>The ways to write a number: how many steps it has is 1, 3 or 5 times a power of two.</summary>
    static readonly (int Bits, int Base)[] steps =
    [
        (1, 1), (0, 3), (2, 1), (0, 5), (1, 3), (3, 1), (1, 5), (2, 3), (4, 1), (2, 5), (3, 3), (5, 1), (3, 5), (4, 3), (6, 1),
        (4, 5), (5, 3), (7, 1), (5, 5), (6, 3), (8, 1),
    ];

    /// <summary>The place of the finest.</summary>
    public static int MostSteps => steps.Length - 1;

    public static int Bits(UInt128 block, int start, int count) => (int)(uint)(block >> start) & (1 << count) - 1;

    /// <summary>How many bits so many of them take.</summary>
    public static int Length(int count, int numberSteps)
    {
        var (bits, numberBase) = steps[numberSteps];
        return count * bits + numberBase switch
        {
            3 => (8 * count + 4) / 5,
            5 => (7 * count + 2) / 3,
            _ => 0,
        };
    }

    /// <summary>Five numbers to the base of three share 8 bits, three to the base of five share 7; these lie between their other bits.</summary>
    public static void ReadNumbers(UInt128 block, int start, int numberSteps, Span<int> into)
    {
        var (bits, numberBase) = steps[numberSteps];

        // What lies behind them is nothing to them.
        int end = start + Length(into.Length, numberSteps);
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
                UnpackThrees(packed, upper);
            else if (numberBase == 5)
                UnpackFives(packed, upper);
            for (int j = 0; j < shared.Length && i + j < into.Length; j++)
                into[i + j] |= upper[j] << bits;
        }
    }

    /// <returns>From 0 to 64.</returns>
    public static int WidenWeight(int number, int weightSteps)
    {
        var (bits, numberBase) = steps[weightSteps];
        int wide = (numberBase, bits) switch
        {
            (1, _) => Repeat(number, bits, 6),
            (3, 0) => (number * 63 + 1) / 2,
            (5, 0) => (number * 63 + 2) / 4,
            _ => Widen(number, bits, 7, (numberBase, bits) switch
            {
                (3, 1) => (50, ""),
                (5, 1) => (28, ""),
                (3, 2) => (23, "b000b0b"),
                (5, 2) => (13, "b0000b0"),
                _ => (11, "cb000cb"),
            }),
        };
        return wide > 32 ? wide + 1 : wide;
    }

    public static int WidenColor(int number, int colorSteps)
    {
        var (bits, numberBase) = steps[colorSteps];
        return numberBase == 1 ? Repeat(number, bits, 8) : Widen(number, bits, 9, (numberBase, bits) switch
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

    static void UnpackThrees(int packed, Span<int> numbers)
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

    static void UnpackFives(int packed, Span<int> numbers)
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

    /// <summary>Fills so many bits with those of a number, again and again.</summary>
    static int Repeat(int number, int bits, int wanted)
    {
        int wide = 0;
        for (int left = wanted; left > 0; left -= bits)
            wide |= left >= bits ? number << left - bits : number >> bits - left;
        return wide;
    }

    /// <param name="way">What each step of the number's upper part is worth, and where its lower bits go: "b" is the second one.</param>
    static int Widen(int number, int bits, int wanted, (int Factor, string Pattern) way)
    {
        int sum = (number >> bits) * way.Factor;
        for (int i = 0; i < way.Pattern.Length; i++)
        {
            if (way.Pattern[i] != '0')
                sum += (number >> way.Pattern[i] - 'a' & 1) << way.Pattern.Length - 1 - i;
        }
        int mirrored = -(number & 1) & (1 << wanted) - 1;
        return mirrored & 1 << wanted - 2 | (sum ^ mirrored) >> 2;
    }
}
