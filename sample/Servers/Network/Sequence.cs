namespace Servers;

/// <summary>
/// The numbers that count the messages of one direction. A message with another number than expected is refused.
/// </summary>
public sealed class Sequence
{
    const int Length = 55;

    readonly int[] numbers = new int[Length];
    int drawn;

    public Sequence(int start)
    {
        int previous = 161803398 - (int)Math.Min(Math.Abs((long)start), int.MaxValue);
        int current = 1;
        numbers[^1] = previous;
        for (int i = 1; i < Length; i++)
        {
            numbers[21 * i % Length - 1] = current;
            (previous, current) = (current, Fold(previous - current));
        }
        for (int i = 0; i < 4 * Length; i++)
            numbers[i % Length] = Fold(numbers[(i + 31) % Length]);
    }

    public int Next()
    {
        int place = drawn % Length;
        int number = numbers[place] - numbers[(drawn + 21) % Length];
        drawn = (drawn + 1) % Length;
        numbers[place] = number == int.MaxValue ? number - 1 : Fold(number);
        return numbers[place];
    }

    static int Fold(int number) => number < 0 ? number + int.MaxValue : number;
}
