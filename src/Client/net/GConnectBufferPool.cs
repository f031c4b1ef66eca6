/*
 * Keeps returned rings in stacks by exact length, from which Pop takes the last one or else
 * creates a new one.
 */
namespace Game;

/// <summary>Reuses the large buffers of closed connections. Main thread only.</summary>
[NotReplaceable]
static class GConnectBufferPool
{
    static readonly Dictionary<int, Stack<GMemoryStream>> unusedBuffers = [];

    public static GMemoryStream Pop(int length) =>
        unusedBuffers.TryGetValue(length, out var rings) && rings.TryPop(out var ring) ? ring : new GMemoryStream(length);

    public static void Push(GMemoryStream ring)
    {
        ring.Clear();
        if (!unusedBuffers.TryGetValue(ring.Length, out var rings))
            unusedBuffers.Add(ring.Length, rings = new Stack<GMemoryStream>());
        // From here on, Pop may hand the ring out again, so the caller must let go of it.
        rings.Push(ring);
    }
}
