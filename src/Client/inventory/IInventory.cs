using Tovrin;

namespace Game;

/// <summary>One bag of one unit, or the empty one that stands for all that don't exist.</summary>
[ForScripts]
public interface IInventory
{
    /// <summary>A new list each time.</summary>
    List<InventoryItem> ItemLst { get; }

    int OwnerObjId { get; }

    bag_type Type { get; }

    int MaxSize { get; }

    string Name { get; }

    string IconName { get; }

    bool IsExist { get; }

    /// <summary>Is the bag of somebody else from now on, or another of theirs.</summary>
    void SetInventoryData(bag_type clientBagType, Server_All_Bag_Ntf ps);

    InventoryItem? FindItem(int itemObjId);

    InventoryItem? FindGlobalItem(int globalItemId);

    /// <summary>Of all stacks.</summary>
    int FindItemNum(string prefab);

    /// <inheritdoc cref="FindItemNum"/>
    int FindItemNumByGlobalId(int globalItemId);

    InventoryItem? FindItemByIndex(int index);

    /// <summary>Its items are gone, and it is nobody's.</summary>
    void ClearInventoryData();

    /// <summary>It has no slots until the server gives it some.</summary>
    void ClearBagData();

    /// <param name="clientBagType">Counts, whatever bag this is.</param>
    void AddInventoryItem(int ownerObjId, bag_type clientBagType, Common_Item item);

    /// <summary>Wherever it lies.</summary>
    void DeleteInventoryItem(int itemObjId);
}
