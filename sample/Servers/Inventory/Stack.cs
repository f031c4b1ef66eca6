using System.Text.Json.Serialization;
using Tovrin;

namespace Servers;

/// <summary>A thing in a bag, or several of one kind.</summary>
sealed record Stack
{
    /// <summary>A thing that is new.</summary>
    public const int Whole = 100;

    public required string Kind { get; init; }

    /// <summary>From 1. When it is worn, that is where.</summary>
    public int Place { get; set; }

    public int Count { get; set; } = 1;

    /// <summary>What use has left of it, in hundredths.</summary>
    public int Left { get; set; } = Whole;

    /// <summary>What time has left of food, in hundredths.</summary>
    public double Fresh { get; set; } = Whole;

    /// <summary>How often somebody has made it better.</summary>
    public int Level { get; set; }

    /// <summary>The role that has put it where others can reach it, too; 0: nobody has.</summary>
    public ulong By { get; set; }

    /// <summary>By which clients know it, as long as the room lasts.</summary>
    [JsonIgnore]
    public int Id { get; set; }

    [JsonIgnore]
    public ItemKind ItemKind => ItemKind.OfSaved(Kind);

    /// <summary>Its name among the client's texts.</summary>
    [JsonIgnore]
    public string Text => "goods." + Kind;

    /// <summary>Of a blow with it; 0: no more than that of a fist.</summary>
    [JsonIgnore]
    public int Damage => WithLevel(ItemKind.Damage);

    /// <summary>So much of each blow it keeps off who wears it, in hundredths.</summary>
    [JsonIgnore]
    public int Guard => WithLevel(ItemKind.Guard);

    /// <summary>
    /// Moves as many as there is room for, but not to what is somebody else's. Food that comes together is as fresh as all of it on average.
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
        Beacions = { ItemKind.Suffers },
    };

    /// <summary>With each level a quarter more.</summary>
    int WithLevel(int value) => value * (4 + Level) / 4;
}
