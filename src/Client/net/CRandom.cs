namespace Game;

/// <summary>
/// Draws the numbers that stamp the messages of one direction: client and server draw the same from the same start.
/// </summary>
/// <remarks>
/// A subtractive generator, but not the well-known one, nor the platform's: the last step of its start assigns where
/// those subtract. Servers count with it, so every step stays as it is.
/// </remarks>
[NotReplaceable]
public sealed class CRandom
{
    const int MBIG = int.MaxValue;
    const int MSEED = 161803398;

    /// <summary>The first place is never used.</summary>
    readonly int[] numbers = new int[56];
    int last;
    int lagged;

    public void InitSeed(int seed)
    {
        int next = MSEED - (seed == int.MinValue ? MBIG : Math.Abs(seed));
        numbers[55] = next;
        int step = 1;
        for (int i = 1; i < 55; i++)
        {
            int place = 21 * i % 55;
            numbers[place] = step;
            step = Positive(next - step);
            next = numbers[place];
        }
        for (int round = 0; round < 4; round++)
        {
            for (int i = 1; i < 56; i++)
                numbers[i] = Positive(numbers[1 + (i + 30) % 55]);
        }
        last = 0;
        lagged = 21;
    }

    /// <summary>From 0 to 2,147,483,646; always 0 before the first start.</summary>
    public int Next()
    {
        int number = Peek();
        last = After(last);
        lagged = After(lagged);
        numbers[last] = number;
        return number;
    }

    /// <summary>What <see cref="Next"/> will give.</summary>
    public int Peek()
    {
        int number = numbers[After(last)] - numbers[After(lagged)];
        return number == MBIG ? MBIG - 1 : Positive(number);
    }

    static int After(int place) => place % 55 + 1;

    static int Positive(int number) => number < 0 ? number + MBIG : number;
}
