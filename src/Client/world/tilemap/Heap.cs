namespace Game;

/// <summary>An item that stores its index in a <see cref="Heap{T}"/>.</summary>
public interface IHeapItem
{
    int HeapIndex { get; set; }
}

/// <summary>A priority queue with the smallest item first. Items store their index, so <see cref="Contains"/> needs no search.</summary>
public sealed class Heap<T>(int maxHeapSize) where T : class, IHeapItem, IComparable
{
    T?[] heap = new T?[maxHeapSize];

    public int Count { get; private set; }

    public void PushItem(T item)
    {
        if (Count == heap.Length)
            Extend();
        heap[Count] = item;
        item.HeapIndex = Count++;
        SortUp(item);
    }

    public T? PopItem()
    {
        if (Count == 0)
            return null;
        var first = heap[0]!;
        SwapItem(first, heap[--Count]!);
        if (Count > 0)
            SortDown(heap[0]!);
        return first;
    }

    /// <summary>Must be called after an item has become smaller.</summary>
    public void SortUp(T item)
    {
        while (heap[(item.HeapIndex - 1) / 2] is { } parent && parent.CompareTo(item) > 0)
            SwapItem(item, parent);
    }

    public void SortDown(T item)
    {
        while (true)
        {
            var smallest = Smaller(Smaller(item, 2 * item.HeapIndex + 1), 2 * item.HeapIndex + 2);
            if (smallest == item)
                return;
            SwapItem(item, smallest);
        }
    }

    public bool Contains(T item) => item.HeapIndex < Count && heap[item.HeapIndex] == item;

    public void Clear() => Count = 0;

    public void Extend() => Array.Resize(ref heap, heap.Length * 2);

    T Smaller(T item, int other) => other < Count && item.CompareTo(heap[other]) > 0 ? heap[other]! : item;

    void SwapItem(T a, T b)
    {
        (heap[a.HeapIndex], heap[b.HeapIndex]) = (b, a);
        (a.HeapIndex, b.HeapIndex) = (b.HeapIndex, a.HeapIndex);
    }
}
