namespace Game;

/// <summary>A pool that returns the oldest object first.</summary>
public sealed class QueuePool<T>(int length) : BasePool<T>(length) where T : class, IReset, new()
{
    readonly Queue<T> queue = new();

    public override int Count => queue.Count;

    public override void Reset() => queue.Clear();

    protected override void Put(T item) => queue.Enqueue(item);

    protected override T Take() => queue.Dequeue();
}
