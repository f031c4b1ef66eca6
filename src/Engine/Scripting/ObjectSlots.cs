namespace Engine.Scripting;

/// <summary>Keeps the C# objects that scripts hold alive, and gives each a number.</summary>
sealed class ObjectSlots
{
    readonly List<object?> objects = [null];
    readonly Stack<int> free = new();
    readonly Dictionary<object, int> slots = new(ReferenceEqualityComparer.Instance);

    /// <summary>Slot 0 is always empty.</summary>
    public object? this[int slot] => objects[slot];

    public bool TryFind(object item, out int slot) => slots.TryGetValue(item, out slot);

    public int Add(object item)
    {
        if (!free.TryPop(out int slot))
        {
            slot = objects.Count;
            objects.Add(null);
        }
        objects[slot] = item;
        if (!item.GetType().IsValueType)
            slots[item] = slot;
        return slot;
    }

    public void Release(int slot)
    {
        // The object may have got a new slot after Lua collected the old handle, but before this call.
        if (objects[slot] is { } item && slots.TryGetValue(item, out int current) && current == slot)
            slots.Remove(item);
        objects[slot] = null;
        free.Push(slot);
    }
}
