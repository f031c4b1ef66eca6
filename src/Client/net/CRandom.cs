namespace Game;

/// <summary>
/// Generates the sequence numbers of messages in one direction. From the same seed, client and server get the same numbers.
/// </summary>
/// <remarks>
/// This differs from the usual subtractive generator: the last step of InitSeed assigns instead of subtracting. Don't correct it,
/// because the servers use the same algorithm.
/// </remarks>
[NotReplaceable]
public sealed class CRandom
{
    const int MBIG = int.MaxValue;
    const int MSEED = 161803398;

    /// <summary>Index 0 is never used.</summary>
    readonly int[] numbers = new int[56];
    int lastIndex;
    int laggedIndex;

    public void InitSeed(int seed)
    {
        int next = MSEED - (seed == int.MinValue ? MBIG : Math.Abs(seed));
        numbers[55] = next;
        int step = 1;
        for (int i = 1; i < 55; i++)
        {
            int index = 21 * i % 55;
            numbers[index] = step;
            step = Positive(next - step);
            next = numbers[index];
        }
        for (int round = 0; round < 4; round++)
        {
            for (int i = 1; i < 56; i++)
                numbers[i] = Positive(numbers[1 + (i + 30) % 55]);
        }
        lastIndex = 0;
        laggedIndex = 21;
    }

    /// <summary>Returns a number from 0 to 2,147,483,646, or 0 before InitSeed was called.</summary>
    public int Next()
    {
        int number = Peek();
        lastIndex = IndexAfter(lastIndex);
        laggedIndex = IndexAfter(laggedIndex);
        numbers[lastIndex] = number;
        return number;
    }

    /// <summary>Returns the next number without using it up.</summary>
    public int Peek()
    {
        int number = numbers[IndexAfter(lastIndex)] - numbers[IndexAfter(laggedIndex)];
        return number == MBIG ? MBIG - 1 : Positive(number);
    }

    static int IndexAfter(int index) => index % 55 + 1;

    static int Positive(int number) => number < 0 ? number + MBIG : number;
}
