using Inventorys;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>The local player's items. Everything is empty while there is no player.</summary>
/// <remarks>Equipment slots start at the head here: 1 for the hat, 2 for the armour, 3 for the weapon, 4 for the bag.</remarks>
[ForScripts]
public sealed class PlayerSelfBagManager
{
    const int WeaponSlot = 3;
    const int FullDurability = 100;

    static readonly InventoryContainer emptyContainer = new();

    // Which bags the different methods search.
    static readonly bag_type[] all =
        [bag_type.Inventorybag, bag_type.Equipbag, bag_type.Extrabag, bag_type.Taskbag, bag_type.PetBag];
    static readonly bag_type[] notWorn = [bag_type.Inventorybag, bag_type.Extrabag, bag_type.Taskbag, bag_type.PetBag];
    static readonly bag_type[] usable = [bag_type.Inventorybag, bag_type.Equipbag, bag_type.Extrabag, bag_type.PetBag];
    static readonly bag_type[] usableNotWorn = [bag_type.Inventorybag, bag_type.Extrabag, bag_type.PetBag];

    readonly HashSet<string> equipDic = [];
    readonly List<InventoryItem> tempPool = [];

    internal static InventoryContainer PlayerBagContainer =>
        GameApp.Instance.UnitManager.Self?.Data?.BagContainer ?? emptyContainer;

    static IInventory HomeStorage => PlayerBagContainer.GetBigSizeContainer();

    public IInventory GetInventory(bag_type type) => PlayerBagContainer.GetInventory(type);

    public InventoryItem? GetInventoryItem(int itemObjId) => Find(all, itemObjId);

    public InventoryItem? GetInventoryItemWithoutEquipBag(int itemObjId) => Find(usableNotWorn, itemObjId);

    public InventoryItem? GetInventoryItemWithoutEquipBag(bag_type type, int index) => GetInventory(type).FindItemByIndex(index);

    /// <summary>How many of these items the player has, without those that are worn.</summary>
    public int FindItem(string prefab) => Count(notWorn, prefab);

    /// <summary>The size of a stack.</summary>
    public int FindItem(int itemObjId) => GetInventoryItem(itemObjId)?.Num ?? 0;

    /// <summary>Whether the player can carry another one of these items.</summary>
    public bool HasRoomFor(string prefab) =>
        InventoryLookup.Instance.HasRoom(PlayerBagContainer.OwnerObjId, bag_type.Inventorybag, prefab)
        || InventoryLookup.Instance.HasRoom(PlayerBagContainer.OwnerObjId, bag_type.Extrabag, prefab);

    /// <summary>How many of these items the player can use, including worn ones, but not those of tasks.</summary>
    public int FindItemNum(string prefab) => Count(usable, prefab);

    // Global items are those in the table Resitem_global. They can be in any bag, in one of their own, or in the storage at home.
    public int FindGlobalItem(int globalItemId) => usable.Sum(type => GetInventory(type).FindItemNumByGlobalId(globalItemId));

    public InventoryItem? GetGlobalInventoryItem(int globalItemId) =>
        GetInventory(bag_type.GlobalitemBag).FindGlobalItem(globalItemId);

    public List<InventoryItem> GetGlobalItemsByType(int type) => PlayerBagContainer.GetGlobalItemsByType(type);

    public InventoryItem? GetGlobalItemByUID(int itemObjId) =>
        HomeStorage.FindItem(itemObjId) is { GlobalItemID: not 0 } item ? item : null;

    /// <param name="name">The name of the icon.</param>
    public InventoryItem? GetGlobalItemByPrefabName(string name) =>
        HomeStorage.ItemLst.Find(item => item.GlobalItemID != 0 && item.IconName == name);

    /// <summary>All items that the player can use, sorted by bag and slot.</summary>
    public List<InventoryItem> GetItemList() =>
        [.. usable.SelectMany(type => GetInventory(type).ItemLst.OrderBy(static item => item.Index))];

    /// <summary>Always null, unless scripts replace it.</summary>
    public List<FoodMaterial>? GetFoodList() => null;

    public InventoryItem? GetEquip(int slot) => PlayerBagContainer.GetEquip(TransformSlot(slot));

    /// <summary>Items that fit that slot. Undamaged ones are only listed once per prefab. Always returns the same list.</summary>
    public List<InventoryItem> GetEquipList(int slot)
    {
        int serverSlot = TransformSlot(slot);
        tempPool.Clear();
        equipDic.Clear();
        foreach (var item in usableNotWorn.SelectMany(type => GetInventory(type).ItemLst))
        {
            if (item.EquipSlot == serverSlot
                && (item.UseLeft < FullDurability || (item.UseLeft == FullDurability && equipDic.Add(item.Prefab))))
                tempPool.Add(item);
        }
        return tempPool;
    }

    public InventoryItem? GetCurrentWeapon() => GetEquip(WeaponSlot);

    /// <summary>Bare hands count as a weapon too.</summary>
    public Resweapon? GetWeaponExcelMsg() => DBManager.Getinstance().GetResweaponList().GetCurrentAttackWeapon(GetCurrentWeapon());

    /// <summary>Converts to the slots of <see cref="InventoryContainer.GetEquip"/>, where 1 is the weapon and 3 the hat.</summary>
    internal static int TransformSlot(int slot) => slot is 1 or 3 ? 4 - slot : slot;

    int Count(bag_type[] bags, string prefab)
    {
        int count = 0;
        foreach (var type in bags)
            count += GetInventory(type).FindItemNum(prefab);
        return count;
    }

    InventoryItem? Find(bag_type[] bags, int itemObjId)
    {
        foreach (var type in bags)
        {
            if (GetInventory(type).FindItem(itemObjId) is { } item)
                return item;
        }
        return null;
    }
}
