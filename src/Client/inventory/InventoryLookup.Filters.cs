/*
 * Compares an item with a second item that carries the wanted values, one delegate per condition.
 * The combined conditions read the simple ones through their properties at each call, so replacing
 * a simple one also changes those built on it. SearchesOneBag checks whether a condition still
 * limits a search to one owner and one bag.
 */
using Game;

namespace Inventorys;

/// <param name="sourceItem">The item to check.</param>
/// <param name="conditionItem">Contains the requested values.</param>
public delegate bool FConditionItem(InventoryItem sourceItem, InventoryItem conditionItem);

// Conditions for searches. Scripts can replace them. Those with long names combine several simple ones.
public sealed partial class InventoryLookup
{
    public static FConditionItem FindItem_OwnerId { get; set; } =
        static (item, wanted) => item.OwnerObjId == wanted.OwnerObjId;

    /// <summary>
    /// Matches this type of bag for any owner, so alone it doesn't confine a search to one bag.
    /// </summary>
    public static FConditionItem FindItem_BagType { get; set; } = static (item, wanted) => item.BagType == wanted.BagType;

    /// <summary>
    /// Ignores spaces at both ends, but not case: " axe" matches "axe", "Axe" doesn't.
    /// </summary>
    public static FConditionItem FindItem_PrefabName { get; set; } =
        static (item, wanted) => item.Prefab.AsSpan().Trim().SequenceEqual(wanted.Prefab.AsSpan().Trim());

    public static FConditionItem FindItem_GlobalID { get; set; } =
        static (item, wanted) => item.GlobalItemID == wanted.GlobalItemID;

    public static FConditionItem FindItem_Index { get; set; } = static (item, wanted) => item.Index == wanted.Index;

    public static FConditionItem FindItem_OwnerId_Bagtype { get; set; } =
        static (item, wanted) => FindItem_OwnerId(item, wanted) && FindItem_BagType(item, wanted);

    public static FConditionItem FindItem_OwnerId_Bagtype_Prefab { get; set; } =
        static (item, wanted) => FindItem_OwnerId_Bagtype(item, wanted) && FindItem_PrefabName(item, wanted);

    public static FConditionItem FindItem_OwnerId_Bagtype_GlobalId { get; set; } =
        static (item, wanted) => FindItem_OwnerId_Bagtype(item, wanted) && FindItem_GlobalID(item, wanted);

    public static FConditionItem FindItem_OwnerId_Bagtype_Index { get; set; } =
        static (item, wanted) => FindItem_OwnerId_Bagtype(item, wanted) && FindItem_Index(item, wanted);

    /// <summary>
    /// Must stay below the properties: static initializers run in textual order, and these arrays
    /// capture the initial delegates.
    /// </summary>
    static readonly FConditionItem[] originalConditions = [FindItem_OwnerId, FindItem_BagType, FindItem_OwnerId_Bagtype];

    /// <summary>
    /// Each starts with the owner and bag check; the further check can only narrow the result. A
    /// replaced condition is a different delegate and isn't found here.
    /// </summary>
    static readonly FConditionItem[] oneBagConditions =
    [
        FindItem_OwnerId_Bagtype, FindItem_OwnerId_Bagtype_Prefab, FindItem_OwnerId_Bagtype_GlobalId, FindItem_OwnerId_Bagtype_Index,
    ];

    /// <summary>Whether only items of one bag can match. False once scripts have replaced the basic conditions.</summary>
    static bool SearchesOneBag(FConditionItem conditions) => Array.IndexOf(oneBagConditions, conditions) >= 0
        && FindItem_OwnerId == originalConditions[0] && FindItem_BagType == originalConditions[1]
        && FindItem_OwnerId_Bagtype == originalConditions[2];
}
