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

    /// <summary>Whether the item wears out.</summary>
    public bool IsUseLeft { get; set; }

    /// <summary>If items for several actions were requested: the action for which the first item was found.</summary>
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
