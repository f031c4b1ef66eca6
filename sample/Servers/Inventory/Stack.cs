using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>One or more items of the same kind.</summary>
sealed record Stack
{
    /// <summary>The condition of a new item.</summary>
    public const int FullCondition = 100;

    public required string Kind { get; init; }

    /// <summary>The slot, from 1.</summary>
    public int Place { get; set; }

    public int Count { get; set; } = 1;

    /// <summary>The condition in percent. Use reduces it.</summary>
    public int Left { get; set; } = FullCondition;

    /// <summary>In percent. Only food gets older.</summary>
    public double Fresh { get; set; } = FullCondition;

    /// <summary>How often it was upgraded.</summary>
    public int Level { get; set; }

    /// <summary>The owner, if the item is where others can reach it; 0 if there is none.</summary>
    public ulong By { get; set; }

    /// <summary>The id that clients know. Items keep it when a player carries them into another room.</summary>
    [JsonIgnore]
    public int Id { get; set; }

    [JsonIgnore]
    public ItemKind ItemKind => ItemKind.OfSaved(Kind);

    /// <summary>The key of its name in the client's texts.</summary>
    [JsonIgnore]
    public string Text => "goods." + Kind;

    /// <summary>0 if it does no more damage than bare hands.</summary>
    [JsonIgnore]
    public int Damage => WithLevel(ItemKind.Damage);

    /// <summary>How much damage it absorbs, in percent.</summary>
    [JsonIgnore]
    public int Guard => WithLevel(ItemKind.Guard);

    /// <summary>
    /// Moves as many items as fit to another stack, unless that one belongs to somebody else. Merged food gets the average freshness.
    /// </summary>
    public void MergeInto(Stack other)
    {
        if (other == this || other.Kind != Kind || (other.By != 0 && other.By != By))
            return;
        int moved = Math.Min(Count, ItemKind.Stack - other.Count);
        if (moved <= 0)
            return;
        other.Fresh = (other.Fresh * other.Count + Fresh * moved) / (other.Count + moved);
        other.Count += moved;
        Count -= moved;
    }

    public Common_Item Describe(bag_type bag) => new()
    {
        ItemObjid = Id,
        Type = bag,
        Index = Place,
        Num = Count,
        PrefabName = Kind,
        GlobalitemTemplateid = ItemKind.IsShared ? (int)ItemKind.Id : 0,
        ShowName = Text,
        IconName = ItemKind.Icon,
        EquipSlot = (int)ItemKind.Slot,
        Useleft = Left,
        Isuseleft = ItemKind.Slot != EquipSlot.None,
        Fresh = ItemKind.Keeps > 0 ? (int)Math.Ceiling(Fresh) : 0,
        FreshSpeed = ItemKind.Keeps,
        Acions = { ItemKind.Actions },
        Beacions = { ItemKind.ActionsOfOthers },
    };

    /// <summary>Each level adds a quarter.</summary>
    int WithLevel(int value) => value * (4 + Level) / 4;
}
