/*
 * Gives a view of one bag in the shared store, holding only an owner and a bag type itself.
 * SetInventoryData binds it to a bag; searches then take a condition item for that pair, fill in
 * one more field and pass it on with the index that matches those fields. Size and names come from
 * the store's separate bag record and fall back to 0 and empty text without one.
 */
using Inventorys;
using Tovrin;

namespace Game;

/// <summary>A bag of a unit. Its items are stored in <see cref="InventoryLookup"/>.</summary>
[ForScripts]
public sealed class CInventory : IInventory
{
    static InventoryLookup Store => InventoryLookup.Instance;

    public int OwnerObjId { get; private set; }

    public bag_type Type { get; private set; }

    public int MaxSize => Bag?.MaxSize ?? 0;

    public string Name => Bag?.Name ?? "";

    public string IconName => Bag?.IconName ?? "";

    /// <summary>
    /// Depends on slots, not items: a bag without slots is replaced by the shared empty one in
    /// InventoryContainer.GetInventory.
    /// </summary>
    public bool IsExist => MaxSize > 0;

    public List<InventoryItem> ItemLst => Store.FilterSpecificItemLst(InventoryLookup.FindItem_OwnerId_Bagtype, ConditionItem);

    InventoryIndexNode? Bag => Store.GetInventoryMsg(Type, OwnerObjId);

    InventoryItem ConditionItem => Store.GetConditionItem(OwnerObjId, Type);

    public void SetInventoryData(bag_type clientBagType, Server_All_Bag_Ntf ps)
    {
        // Must come first, because it finds the old items by the owner and type that are
        // overwritten next.
        ClearInventoryData();
        (Type, OwnerObjId) = (clientBagType, ps.OwnerObjid);
    }

    /// <summary>
    /// The store is searched by item id alone, so items of other units or bags are rejected here.
    /// </summary>
    public InventoryItem? FindItem(int itemObjId) =>
        Store.Get(itemObjId) is { } item && item.OwnerObjId == OwnerObjId && item.BagType == Type ? item : null;

    public InventoryItem? FindGlobalItem(int globalItemId)
    {
        var condition = ConditionItem;
        condition.GlobalItemID = globalItemId;
        return Store.First(InventoryLookup.FindItem_OwnerId_Bagtype_GlobalId, condition);
    }

    public InventoryItem? FindItemByIndex(int index)
    {
        var condition = ConditionItem;
        condition.Index = index;
        return Store.First(InventoryLookup.FindItem_OwnerId_Bagtype_Index, condition);
    }

    public int FindItemNum(string prefab)
    {
        var condition = ConditionItem;
        condition.Prefab = prefab;
        return Store.Count(InventoryLookup.FindItem_OwnerId_Bagtype_Prefab, condition);
    }

    public int FindItemNumByGlobalId(int globalItemId)
    {
        var condition = ConditionItem;
        condition.GlobalItemID = globalItemId;
        return Store.Count(InventoryLookup.FindItem_OwnerId_Bagtype_GlobalId, condition);
    }

    public void ClearInventoryData()
    {
        Store.RemoveBagItems(OwnerObjId, Type);
        (Type, OwnerObjId) = (bag_type.Invalid, 0);
    }

    /// <summary>
    /// Needs the current owner and type, so call it before ClearInventoryData, which resets both.
    /// </summary>
    public void ClearBagData() => Store.RemoveBagMsg(OwnerObjId, Type);

    public void AddInventoryItem(int ownerObjId, bag_type clientBagType, Common_Item item) => Store.Add(ownerObjId, clientBagType, item);

    public void DeleteInventoryItem(int itemObjId) => Store.Remove(itemObjId);
}
