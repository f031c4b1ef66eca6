/*
 * Keeps released arrays in one stack per length; New rounds the request up with GetPower and looks
 * only in that stack, so Delete must get arrays of such lengths for New to find them again.
 */
using System.Numerics;

namespace Game;

/// <summary>Reuses byte arrays. Their lengths are powers of two, and they aren't cleared.</summary>
[NotReplaceable]
public static class MemPool
{
    const int Smallest = 4;

    static readonly Dictionary<int, Stack<byte[]>> memPool = [];

    /// <summary>
    /// Sizes up to 4 give 4, and 5 gives 8; above 2^30 the result no longer fits an int, and the
    /// cast throws an OverflowException.
    /// </summary>
    public static int GetPower(int size) => checked((int)BitOperations.RoundUpToPowerOf2((uint)Math.Max(size, Smallest)));

    public static Stack<byte[]> GetStack(int length)
    {
        if (!memPool.TryGetValue(length, out var stack))
            memPool[length] = stack = new Stack<byte[]>();
        return stack;
    }

    public static byte[] New(int size)
    {
        int length = GetPower(size);
        return GetStack(length).TryPop(out byte[]? held) ? held : new byte[length];
    }

    public static void Delete(byte[]? buffer)
    {
        if (buffer != null)
            GetStack(buffer.Length).Push(buffer);
    }
}
