namespace Game;

/// <summary>Reuses the large buffers of closed connections. Main thread only.</summary>
[NotReplaceable]
static class GConnectBufferPool
{
    static readonly Dictionary<int, Stack<GMemoryStream>> spare = [];

    public static GMemoryStream Pop(int length) =>
        spare.TryGetValue(length, out var rings) && rings.TryPop(out var ring) ? ring : new GMemoryStream(length);

    public static void Push(GMemoryStream ring)
    {
        ring.Clear();
        if (!spare.TryGetValue(ring.Length, out var rings))
            spare.Add(ring.Length, rings = new Stack<GMemoryStream>());
        rings.Push(ring);
    }
}
