using Game;
using Tovrin;

namespace Inventorys;

/// <summary>
/// All items of all units. Each <see cref="CInventory"/> finds its items here, in the order in which they were added.
/// </summary>
[ForScripts]
public sealed partial class InventoryLookup : GKSingleton<InventoryLookup>
{
    static readonly List<InventoryItem> noBag = [];

    readonly Dictionary<int, InventoryItem> lookup = new(128);
    readonly InventoryItem conditionItem = new();

    /// <summary>The items by bag, in the order in which they were added. Most searches only concern one bag.</summary>
    readonly Dictionary<(int OwnerObjId, bag_type Type), List<InventoryItem>> bagItems = [];

    int lastOrder;

    /// <summary>The result of <see cref="FilterSpecificItems"/>.</summary>
    public List<int> tempItemIdLst { get; } = new(128);

    /// <summary>Adds an item, and replaces the one with the same id. Does nothing if its slot doesn't exist.</summary>
    /// <param name="type">The bag as the client shows it. It can be a part of one of the server's bags.</param>
    public void Add(int ownerObjId, bag_type type, Common_Item item)
    {
        if (!FindClientSlot(ownerObjId, type, item.Index, out _, out _))
            return;
        Remove(item.ItemObjid);
        var created = ObjectPool<InventoryItem>.New();
        created.SetItemData(type, ownerObjId, item);
        created.BagType = type;
        lookup.Add(item.ItemObjid, created);
        created.Order = ++lastOrder;
        AddToBag(created);
    }

    public InventoryItem? Get(int itemObjId) => lookup.GetValueOrDefault(itemObjId);

    public bool HasItem(int itemObjId) => lookup.ContainsKey(itemObjId);

    public void Remove(int itemObjId)
    {
        if (Get(itemObjId) is not { } item)
            return;
        RemoveItemActions(itemObjId, isCanAction: true);
        RemoveItemActions(itemObjId, isCanAction: false);
        lookup.Remove(itemObjId);
        RemoveFromBag(item);
        item.Order = 0;
        ObjectPool<InventoryItem>.Delete(item);
    }

    public void RemoveBagItems(int ownerObjectId, bag_type clientBagType)
    {
        FilterSpecificItems(FindItem_OwnerId_Bagtype, GetConditionItem(ownerObjectId, clientBagType));
        foreach (int item in tempItemIdLst)
            Remove(item);
    }

    public void ClearLookup()
    {
        tempItemIdLst.Clear();
        tempItemIdLst.AddRange(lookup.Keys);
        foreach (int item in tempItemIdLst)
            Remove(item);
    }

    /// <summary>An empty item for the values of a search. Always returns the same instance.</summary>
    public InventoryItem GetClearConditionItem()
    {
        conditionItem.ClearFields();
        return conditionItem;
    }

    /// <summary>Finds items without allocating memory. The result is in <see cref="tempItemIdLst"/>.</summary>
    public void FilterSpecificItems(FConditionItem conditions, InventoryItem conditionItem)
    {
        tempItemIdLst.Clear();
        if (SearchesOneBag(conditions))
        {
            foreach (var item in bagItems.GetValueOrDefault((conditionItem.OwnerObjId, conditionItem.BagType)) ?? noBag)
            {
                if (conditions(item, conditionItem))
                    tempItemIdLst.Add(item.ItemObjId);
            }
            return;
        }
        foreach (var (id, item) in lookup)
        {
            if (conditions(item, conditionItem))
                tempItemIdLst.Add(id);
        }
    }

    public List<InventoryItem> FilterSpecificItemLst(FConditionItem conditions, InventoryItem conditionItem)
    {
        FilterSpecificItems(conditions, conditionItem);
        return tempItemIdLst.ConvertAll(id => lookup[id]);
    }

    /// <summary>The first matching item, or null.</summary>
    internal InventoryItem? First(FConditionItem conditions, InventoryItem conditionItem)
    {
        FilterSpecificItems(conditions, conditionItem);
        return tempItemIdLst.Count > 0 ? lookup[tempItemIdLst[0]] : null;
    }

    /// <summary>Adds up the matching stacks.</summary>
    internal int Count(FConditionItem conditions, InventoryItem conditionItem)
    {
        FilterSpecificItems(conditions, conditionItem);
        int count = 0;
        foreach (int id in tempItemIdLst)
            count += lookup[id].Num;
        return count;
    }

    /// <summary>Whether a bag has an empty slot, or a stack of this kind that isn't full.</summary>
    internal bool HasRoom(int ownerObjId, bag_type clientBagType, string prefab)
    {
        var items = bagItems.GetValueOrDefault((ownerObjId, clientBagType)) ?? noBag;
        if (items.Count < GetInventoryMsg(clientBagType, ownerObjId)?.MaxSize)
            return true;
        int stackSize = DBManager.Getinstance().GetResitem_templateList().GetItem(prefab)?.Maxsize ?? 0;
        foreach (var item in items)
        {
            if (item.Prefab == prefab && item.Num < stackSize)
                return true;
        }
        return false;
    }

    /// <summary>Adds an item to the list of its bag. Ignores items that aren't in <see cref="InventoryLookup"/>.</summary>
    internal void AddToBag(InventoryItem item)
    {
        if (item.Order == 0)
            return;
        if (!bagItems.TryGetValue((item.OwnerObjId, item.BagType), out var bag))
            bagItems[(item.OwnerObjId, item.BagType)] = bag = [];
        int index = bag.Count;
        while (index > 0 && bag[index - 1].Order > item.Order)
            index--;
        bag.Insert(index, item);
    }

    /// <summary>Removes an item from the list of its bag.</summary>
    internal void RemoveFromBag(InventoryItem item)
    {
        if (item.Order == 0)
            return;
        var bag = bagItems[(item.OwnerObjId, item.BagType)];
        bag.Remove(item);
        if (bag.Count == 0)
            bagItems.Remove((item.OwnerObjId, item.BagType));
    }

    /// <summary>The item that a unit wears in a slot, see <see cref="InventoryContainer.GetEquip"/>.</summary>
    internal InventoryItem? Worn(int ownerObjId, int slot)
    {
        FilterSpecificItems(FindItem_OwnerId_Bagtype, GetConditionItem(ownerObjId, bag_type.Equipbag));
        foreach (int id in tempItemIdLst)
        {
            if (lookup[id].EquipSlot == slot)
                return lookup[id];
        }
        return null;
    }

    internal InventoryItem GetConditionItem(int ownerObjId, bag_type clientBagType)
    {
        var condition = GetClearConditionItem();
        (condition.OwnerObjId, condition.BagType) = (ownerObjId, clientBagType);
        return condition;
    }
}
