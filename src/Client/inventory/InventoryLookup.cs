using Game;
using Tovrin;

namespace Inventorys;

/// <summary>
/// All items of all units. A bag is a question to it: whose items, and in which of their bags. The answers are in the order
/// in which the items came.
/// </summary>
[ForScripts]
public sealed partial class InventoryLookup : GKSingleton<InventoryLookup>
{
    static readonly List<InventoryItem> noBag = [];

    readonly Dictionary<int, InventoryItem> lookup = new(128);
    readonly InventoryItem conditionItem = new();

    /// <summary>What lies in each bag, as most questions are about one. In the order of the store.</summary>
    readonly Dictionary<(int OwnerObjId, bag_type Type), List<InventoryItem>> bagItems = [];

    int lastOrder;

    /// <summary>The answer of <see cref="FilterSpecificItems"/>.</summary>
    public List<int> tempItemIdLst { get; } = new(128);

    /// <summary>Replaces the item of that number, if there is one. What has no slot to lie in changes nothing.</summary>
    /// <param name="type">The client's bag.</param>
    public void Add(int ownerObjId, bag_type type, Common_Item item)
    {
        if (!FindClientSlot(ownerObjId, type, item.Index, out _, out _))
            return;
        Remove(item.ItemObjid);
        var made = ObjectPool<InventoryItem>.New();
        made.SetItemData(type, ownerObjId, item);
        made.BagType = type;
        lookup.Add(item.ItemObjid, made);
        made.Order = ++lastOrder;
        PutIn(made);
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
        TakeOut(item);
        item.Order = 0;
        ObjectPool<InventoryItem>.Delete(item);
    }

    public void RemoveBagItems(int ownerObjectId, bag_type clientBagType)
    {
        FilterSpecificItems(FindItem_OwnerId_Bagtype, Condition(ownerObjectId, clientBagType));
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

    /// <summary>For the values that wanted items have. It is the same each time.</summary>
    public InventoryItem GetClearConditionItem()
    {
        conditionItem.ClearFields();
        return conditionItem;
    }

    /// <summary>Finds items without making anything; see <see cref="tempItemIdLst"/>.</summary>
    public void FilterSpecificItems(FConditionItem conditions, InventoryItem conditionItem)
    {
        tempItemIdLst.Clear();
        if (AskForOneBag(conditions))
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

    /// <summary>The first one in the order of the store.</summary>
    internal InventoryItem? First(FConditionItem conditions, InventoryItem conditionItem)
    {
        FilterSpecificItems(conditions, conditionItem);
        return tempItemIdLst.Count > 0 ? lookup[tempItemIdLst[0]] : null;
    }

    /// <summary>All that lies in the stacks.</summary>
    internal int Count(FConditionItem conditions, InventoryItem conditionItem)
    {
        FilterSpecificItems(conditions, conditionItem);
        int count = 0;
        foreach (int id in tempItemIdLst)
            count += lookup[id].Num;
        return count;
    }

    /// <summary>An item of the store has come to lie in the bag that it names.</summary>
    internal void PutIn(InventoryItem item)
    {
        if (item.Order == 0)
            return;
        if (!bagItems.TryGetValue((item.OwnerObjId, item.BagType), out var bag))
            bagItems[(item.OwnerObjId, item.BagType)] = bag = [];
        int place = bag.Count;
        while (place > 0 && bag[place - 1].Order > item.Order)
            place--;
        bag.Insert(place, item);
    }

    /// <summary>An item of the store leaves the bag that it names.</summary>
    internal void TakeOut(InventoryItem item)
    {
        if (item.Order == 0)
            return;
        var bag = bagItems[(item.OwnerObjId, item.BagType)];
        bag.Remove(item);
        if (bag.Count == 0)
            bagItems.Remove((item.OwnerObjId, item.BagType));
    }

    /// <summary>What a unit wears there, counted from the weapon up.</summary>
    internal InventoryItem? Worn(int ownerObjId, int slot)
    {
        FilterSpecificItems(FindItem_OwnerId_Bagtype, Condition(ownerObjId, bag_type.Equipbag));
        foreach (int id in tempItemIdLst)
        {
            if (lookup[id].EquipSlot == slot)
                return lookup[id];
        }
        return null;
    }

    internal InventoryItem Condition(int ownerObjId, bag_type clientBagType)
    {
        var condition = GetClearConditionItem();
        (condition.OwnerObjId, condition.BagType) = (ownerObjId, clientBagType);
        return condition;
    }
}
