namespace Protocol;

/// <summary>Spare messages of one type, last in, first out. All pools of a type share one stack.</summary>
public sealed class MessagePool<T> where T : Pooled<T>, new()
{
    static readonly Stack<T> Spare = new();

    public double Count => Spare.Count;

    public T Get()
    {
        // Messages are parsed on several threads, but hardly any type is ever given back.
        if (Spare.Count == 0)
        {
            return new T();
        }
        lock (Spare)
        {
            if (!Spare.TryPop(out T? message))
            {
                return new T();
            }
            message.IsSpare = false;
            return message;
        }
    }

    /// <summary>Clears the message and keeps it for reuse. One that lies in the pool already is left alone.</summary>
    public void Push(T message)
    {
        lock (Spare)
        {
            if (message.IsSpare)
            {
                return;
            }
            message.Clear();
            message.IsSpare = true;
            Spare.Push(message);
        }
    }
}
