using Tovrin;

namespace Game;

/// <summary>A group of the player's items with the same prefab, for which an action is offered.</summary>
[ForScripts]
public sealed class ActionItemMsg
{
    public string PrefabName { get; set; } = "";

    public int ItemCount { get; set; }

    public int FirstItemObjId { get; set; }

    /// <summary>The durability of an item that isn't grouped.</summary>
    public int Percent { get; set; }

    public bool IsUseLeft { get; set; }

    /// <summary>The action for which the item was found, if there were several.</summary>
    public Com_Actions Action { get; set; }

    public void Clear()
    {
        PrefabName = "";
        (ItemCount, FirstItemObjId, Percent, IsUseLeft, Action) = (0, 0, 0, false, default);
    }
}

/// <summary>An item and one of its actions.</summary>
[ForScripts]
public sealed record ActionItemWithSAction(InventoryItem Item, Com_Actions Action);
