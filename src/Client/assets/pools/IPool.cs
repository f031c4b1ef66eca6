namespace Game;

/// <summary>Objects that are kept for the next who needs one.</summary>
public interface IPool<T>
{
    int Count { get; }

    T Fetch();

    void Store(T item);

    void Enlarge(int length);

    void Remove(T item);
}
