namespace Game;

/// <summary>A pool that returns the newest object first.</summary>
public sealed class StackPool<T>(int length) : BasePool<T>(length) where T : class, IReset, new()
{
    readonly Stack<T> stack = new();

    public override int Count => stack.Count;

    public override void Reset() => stack.Clear();

    protected override void Put(T item) => stack.Push(item);

    protected override T Take() => stack.Pop();
}
