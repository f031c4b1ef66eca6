/*
 * Lends objects through Fetch and takes them back through Store.
 */
namespace Game;

/// <summary>Reuses objects.</summary>
public interface IPool<T>
{
    int Count { get; }

    T Fetch();

    void Store(T item);

    void Enlarge(int length);

    void Remove(T item);
}
