namespace Servers;

/// <summary>The sequence numbers of the messages in one direction. Both sides compute them, and reject messages with a wrong number.</summary>
/// <remarks>
/// The numbers come from a subtractive random generator. It differs slightly from the usual one, but clients use the same algorithm.
/// </remarks>
public sealed class Sequence
{
    const int Length = 55;

    readonly int[] numbers = new int[Length];
    int nextIndex;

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
        int index = nextIndex % Length;
        int number = numbers[index] - numbers[(nextIndex + 21) % Length];
        nextIndex = (nextIndex + 1) % Length;
        numbers[index] = number == int.MaxValue ? number - 1 : Fold(number);
        return numbers[index];
    }

    static int Fold(int number) => number < 0 ? number + int.MaxValue : number;
}
