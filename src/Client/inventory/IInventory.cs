using Tovrin;

namespace Game;

/// <summary>A bag of a unit.</summary>
[ForScripts]
public interface IInventory
{
    /// <summary>Always creates a new list.</summary>
    List<InventoryItem> ItemLst { get; }

    int OwnerObjId { get; }

    bag_type Type { get; }

    int MaxSize { get; }

    string Name { get; }

    string IconName { get; }

    bool IsExist { get; }

    /// <summary>Removes the items. From then on, this object represents a bag of the unit that the message names.</summary>
    void SetInventoryData(bag_type clientBagType, Server_All_Bag_Ntf ps);

    InventoryItem? FindItem(int itemObjId);

    InventoryItem? FindGlobalItem(int globalItemId);

    /// <summary>Adds up all stacks.</summary>
    int FindItemNum(string prefab);

    /// <inheritdoc cref="FindItemNum"/>
    int FindItemNumByGlobalId(int globalItemId);

    InventoryItem? FindItemByIndex(int index);

    /// <summary>Removes the items. The bag then belongs to no unit.</summary>
    void ClearInventoryData();

    /// <summary>Removes all slots, until the server adds new ones.</summary>
    void ClearBagData();

    /// <param name="clientBagType">The bag that receives the item. It needn't be this one.</param>
    void AddInventoryItem(int ownerObjId, bag_type clientBagType, Common_Item item);

    /// <summary>Deletes the item, even from another bag.</summary>
    void DeleteInventoryItem(int itemObjId);
}
