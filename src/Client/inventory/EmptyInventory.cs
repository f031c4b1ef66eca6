/*
 * Answers every search with null, 0 or a new empty list and ignores additions and removals, so
 * callers of InventoryContainer.GetInventory needn't check for null. An item added to a bag
 * without slots is therefore dropped silently.
 */
using Tovrin;

namespace Game;

/// <summary>Represents all bags that don't exist. It is always empty.</summary>
[ForScripts]
public sealed class EmptyInventory : IInventory
{
    public List<InventoryItem> ItemLst => [];

    public int OwnerObjId => 0;

    public bag_type Type { get; private set; }

    public int MaxSize => 0;

    public string Name => "";

    public string IconName => "";

    public bool IsExist => false;

    /// <summary>
    /// The only state here. InventoryContainer shares one instance between all units, so a change
    /// shows up everywhere.
    /// </summary>
    public void SetBagType(bag_type type) => Type = type;

    public void SetInventoryData(bag_type clientBagType, Server_All_Bag_Ntf ps) { }

    public InventoryItem? FindItem(int itemObjId) => null;

    public InventoryItem? FindGlobalItem(int globalItemId) => null;

    public int FindItemNum(string prefab) => 0;

    public int FindItemNumByGlobalId(int globalItemId) => 0;

    public InventoryItem? FindItemByIndex(int index) => null;

    public void ClearInventoryData() { }

    public void ClearBagData() { }

    public void AddInventoryItem(int ownerObjId, bag_type clientBagType, Common_Item item) { }

    public void DeleteInventoryItem(int itemObjId) { }
}
