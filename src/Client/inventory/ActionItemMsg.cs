using Tovrin;

namespace Game;

/// <summary>The player's items of one kind that an action is offered for.</summary>
[ForScripts]
public sealed class ActionItemMsg
{
    public string PrefabName { get; set; } = "";

    public int ItemCount { get; set; }

    public int FirstItemObjId { get; set; }

    /// <summary>What is left of an item that stands alone.</summary>
    public int Percent { get; set; }

    public bool IsUseLeft { get; set; }

    /// <summary>Which of several actions it was found for.</summary>
    public Com_Actions Action { get; set; }

    public void Clear()
    {
        PrefabName = "";
        (ItemCount, FirstItemObjId, Percent, IsUseLeft, Action) = (0, 0, 0, false, default);
    }
}

/// <summary>An item, and what it can do.</summary>
[ForScripts]
public sealed record ActionItemWithSAction(InventoryItem Item, Com_Actions Action);
