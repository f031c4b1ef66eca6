namespace Game;

/// <summary>The pool that hands out first what came back last.</summary>
public sealed class StackPool<T>(int length) : BasePool<T>(length) where T : class, IReset, new()
{
    readonly Stack<T> _stack = new();

    public override int Count => _stack.Count;

    public override void Reset() => _stack.Clear();

    protected override void Put(T item) => _stack.Push(item);

    protected override T Take() => _stack.Pop();
}
