namespace Game;

/// <summary>The pool that hands out first what came back first.</summary>
public sealed class QueuePool<T>(int length) : BasePool<T>(length) where T : class, IReset, new()
{
    readonly Queue<T> _queue = new();

    public override int Count => _queue.Count;

    public override void Reset() => _queue.Clear();

    protected override void Put(T item) => _queue.Enqueue(item);

    protected override T Take() => _queue.Dequeue();
}
