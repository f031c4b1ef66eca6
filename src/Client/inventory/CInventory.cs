using Inventorys;
using Tovrin;

namespace Game;

/// <summary>
/// One bag of one unit: a view of the items that <see cref="InventoryLookup"/> has for them. It exists as long as the server
/// gives it slots.
/// </summary>
[ForScripts]
public sealed class CInventory
{
    /// <summary>Stands for every bag that doesn't exist.</summary>
    internal static readonly CInventory None = new();

    static InventoryLookup Store => InventoryLookup.Instance;

    public int OwnerObjId { get; private set; }

    public bag_type Type { get; private set; }

    public int MaxSize => Bag?.MaxSize ?? 0;

    public string Name => Bag?.Name ?? "";

    public string IconName => Bag?.IconName ?? "";

    public bool IsExist => MaxSize > 0;

    /// <summary>A new list each time.</summary>
    public List<InventoryItem> ItemLst => Store.FilterSpecificItemLst(InventoryLookup.FindItem_OwnerId_Bagtype, Condition);

    InventoryIndexNode? Bag => Store.GetInventoryMsg(Type, OwnerObjId);

    InventoryItem Condition => Store.Condition(OwnerObjId, Type);

    /// <summary>Is the bag of somebody else from now on, or another of theirs.</summary>
    public void SetInventoryData(bag_type clientBagType, Server_All_Bag_Ntf ps)
    {
        ClearInventoryData();
        (Type, OwnerObjId) = (clientBagType, ps.OwnerObjid);
    }

    public InventoryItem? FindItem(int itemObjId) =>
        Store.Get(itemObjId) is { } item && item.OwnerObjId == OwnerObjId && item.BagType == Type ? item : null;

    public InventoryItem? FindGlobalItem(int globalItemId)
    {
        var condition = Condition;
        condition.GlobalItemID = globalItemId;
        return Store.First(InventoryLookup.FindItem_OwnerId_Bagtype_GlobalId, condition);
    }

    public InventoryItem? FindItemByIndex(int index)
    {
        var condition = Condition;
        condition.Index = index;
        return Store.First(InventoryLookup.FindItem_OwnerId_Bagtype_Index, condition);
    }

    /// <summary>Of all stacks.</summary>
    public int FindItemNum(string prefab)
    {
        var condition = Condition;
        condition.Prefab = prefab;
        return Store.Count(InventoryLookup.FindItem_OwnerId_Bagtype_Prefab, condition);
    }

    public int FindItemNumByGlobalId(int globalItemId)
    {
        var condition = Condition;
        condition.GlobalItemID = globalItemId;
        return Store.Count(InventoryLookup.FindItem_OwnerId_Bagtype_GlobalId, condition);
    }

    /// <summary>Its items are gone, and it is nobody's.</summary>
    public void ClearInventoryData()
    {
        Store.RemoveBagItems(OwnerObjId, Type);
        (Type, OwnerObjId) = (bag_type.Invalid, 0);
    }

    /// <summary>It has no slots until the server gives it some.</summary>
    public void ClearBagData() => Store.RemoveBagMsg(OwnerObjId, Type);

    /// <param name="clientBagType">Counts, whatever bag this is.</param>
    public void AddInventoryItem(int ownerObjId, bag_type clientBagType, Common_Item item)
    {
        if (IsExist)
            Store.Add(ownerObjId, clientBagType, item);
    }

    /// <summary>Wherever it lies.</summary>
    public void DeleteInventoryItem(int itemObjId)
    {
        if (IsExist)
            Store.Remove(itemObjId);
    }
}
