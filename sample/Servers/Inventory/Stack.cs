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

    /// <summary>By which clients know it, as long as the room lasts.</summary>
    [JsonIgnore]
    public int Number { get; set; }

    [JsonIgnore]
    public Good Good => Good.Of(Kind);

    /// <summary>Its name among the client's texts.</summary>
    [JsonIgnore]
    public string Text => "goods." + Kind;

    public Common_Item Describe(bag_type bag) => new()
    {
        ItemObjid = Number,
        Type = bag,
        Index = Place,
        Num = Count,
        PrefabName = Kind,
        ShowName = Text,
        IconName = Good.Icon,
        EquipSlot = (int)Good.Slot,
        Useleft = Left,
        Isuseleft = Good.Slot != EquipSlot.None,
    };
}
