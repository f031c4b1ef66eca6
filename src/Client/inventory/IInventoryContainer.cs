namespace Game;

/// <summary>The bags of one unit, and what it wears.</summary>
[ForScripts]
public interface IInventoryContainer
{
    /// <param name="slot">1: the weapon.</param>
    InventoryItem? GetEquip(int slot);

    /// <summary>Empties all bags for another unit.</summary>
    void ClearInventoryPool();
}

/// <summary>One thing in a bag.</summary>
/// <param name="Prefab">What kind of thing it is.</param>
[ForScripts]
public sealed record InventoryItem(string Prefab);

/// <summary>A unit with nothing on it.</summary>
sealed class NoInventoryContainer : IInventoryContainer
{
    public static readonly NoInventoryContainer Instance = new();

    public InventoryItem? GetEquip(int slot) => null;

    public void ClearInventoryPool() { }
}
