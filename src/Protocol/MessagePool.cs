namespace Protocol;

/// <summary>Reuses messages. All pools of a type share the same messages.</summary>
public sealed class MessagePool<T> where T : Pooled<T>, new()
{
    static readonly Stack<T> spare = new();

    public double Count => spare.Count;

    public T Get()
    {
        // Avoid the lock if possible: messages are parsed on several threads, but few types are ever returned to their pools.
        if (spare.Count == 0)
            return new T();
        lock (spare)
        {
            if (!spare.TryPop(out T? message))
                return new T();
            message.IsSpare = false;
            return message;
        }
    }

    /// <summary>Resets the message and keeps it for reuse. Does nothing if it is in the pool already.</summary>
    public void Push(T message)
    {
        lock (spare)
        {
            if (message.IsSpare)
                return;
            message.ResetFields();
            message.IsSpare = true;
            spare.Push(message);
        }
    }
}
