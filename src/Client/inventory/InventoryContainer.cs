using Engine;
using Inventorys;
using Tovrin;

namespace Game;

/// <summary>The bags and the equipment of a unit.</summary>
[ForScripts]
public sealed class InventoryContainer
{
    const int WeaponSlot = 1;
    const int ArmorSlot = 2;
    const int HatSlot = 3;

    const string EquipSound = "halvek/equip_item";

    static readonly EmptyInventory emptyInventory = new();

    static readonly string[] goldenPrefabLst = ["goldenshavel", "goldenaxe", "goldenpickaxe"];

    /// <summary>Items are searched in this order.</summary>
    readonly Dictionary<bag_type, CInventory> inventoryDic = new()
    {
        [bag_type.Inventorybag] = new(),
        [bag_type.PetBag] = new(),
        [bag_type.Equipbag] = new(),
        [bag_type.Extrabag] = new(),
        [bag_type.Container] = new(),
        [bag_type.HomeDepository] = new(),
        [bag_type.Taskbag] = new(),
        [bag_type.GlobalitemBag] = new(),
    };

    /// <summary>
    /// The weapon at the last check. -1 before the first check, which always reports the weapon as changed, so that windows show it.
    /// </summary>
    int beforeWeaponId = -1;
    int beforeArmorId = -1;
    int beforeHatId = -1;

    /// <summary>The id of the local player's additional bag.</summary>
    public int ExtraBagId { get; set; }

    public int OwnerObjId { get; private set; }

    /// <summary>The latest size of the container or of the player's additional bag; 0 while it is closed.</summary>
    public int BufferedMaxSize { get; private set; }

    static InventoryLookup Store => InventoryLookup.Instance;

    static UnitData? Self => GameApp.Instance.UnitManager.Self?.Data;

    /// <summary>Replaces the contents of the bags in the message.</summary>
    public void SetInventoryData(Server_All_Bag_Ntf ps)
    {
        OwnerObjId = ps.OwnerObjid;
        if (ps.Type == bag_type.Extrabag && ps.OwnerObjid == Self?.UserObjId)
            ExtraBagId = ps.ExtraId;
        Store.SetInventorySelfMessage(ps);
        foreach (var type in Store.GetClientBagTypeLst(ps))
        {
            if (!inventoryDic.TryGetValue(type, out var bag))
                inventoryDic[type] = bag = new CInventory();
            bag.SetInventoryData(type, ps);
        }
        foreach (var item in ps.Info)
        {
            if (Store.FindClientSlot(ps.OwnerObjid, item.Type, item.Index, out var type, out _))
                Store.Add(ps.OwnerObjid, type, item);
        }
    }

    /// <summary>When a bag gets its first slots or loses all of them, reports that the container was opened or closed.</summary>
    public void CheckInventoryOpenState(Server_All_Bag_Ntf ps)
    {
        if (Self is not { } self)
            return;
        bool own = ps.OwnerObjid == self.UserObjId;
        if (ps.Type != bag_type.Extrabag && (own || ps.Type != bag_type.Inventorybag))
            return;
        bool opened = ps.Maxsize > 0;
        bool changed = opened != BufferedMaxSize > 0;
        BufferedMaxSize = ps.Maxsize;
        if (!changed)
            return;
        if (own)
            GameEvents.LevelMsg_OnReloadPlayerExtraBag.Raise(opened);
        else if (opened)
            GameEvents.LevelMsg_OnOpenContainer.Raise((uint)ps.OwnerObjid);
        else
            GameEvents.LevelMsg_OnCloseContainer.Raise((uint)ps.OwnerObjid);
    }

    /// <summary>Plays a sound if the weapon, the armour or the hat has changed.</summary>
    public void CheckWeaponAndNotify(Server_All_Bag_Ntf ps)
    {
        if (ps.OwnerObjid != GameApp.Instance.GameData.Self.SelfUserId && ps.Type != bag_type.Equipbag)
            return;
        CheckItemNotify(WeaponSlot);
        CheckItemNotify(ArmorSlot);
        CheckItemNotify(HatSlot);
    }

    /// <summary>Plays a sound if the equipment in that slot has changed since the last check.</summary>
    public void CheckItemNotify(int slot)
    {
        var worn = GetEquip(slot);
        int id = worn?.ItemObjId ?? 0;
        switch (slot)
        {
            case HatSlot when id != beforeHatId:
                PlayUnlessFirst(EquipSound, beforeHatId);
                beforeHatId = id;
                break;
            case ArmorSlot when id != beforeArmorId:
                PlayUnlessFirst(EquipSound, beforeArmorId);
                beforeArmorId = id;
                break;
            case WeaponSlot when id != beforeWeaponId:
                PlayUnlessFirst(SoundOf(worn), beforeWeaponId);
                beforeWeaponId = id;
                GameEvents.LevelMsg_WeaponChanged.Raise();
                break;
        }
    }

    /// <summary>Returns an empty bag if the unit has no bag of that type.</summary>
    public IInventory GetInventory(bag_type type) =>
        inventoryDic.GetValueOrDefault(type) is { IsExist: true } bag ? bag : emptyInventory;

    public InventoryItem? GetInventoryItem(int itemObjId) => Find(itemObjId, except: bag_type.Invalid);

    public InventoryItem? GetInventoryItemWithoutEquipBag(int itemObjId) => Find(itemObjId, except: bag_type.Equipbag);

    public void SetInventoryItem(int ownerObjId, bag_type clientBagType, Common_Item? item)
    {
        if (item != null)
            GetInventory(clientBagType).AddInventoryItem(ownerObjId, clientBagType, item);
    }

    public void DeleteInventoryItem(int itemObjId)
    {
        if (GetInventoryItem(itemObjId) is { } item)
            GetInventory(item.BagType).DeleteInventoryItem(itemObjId);
    }

    /// <param name="slot">1 for the weapon, 2 for the armour, 3 for the hat, 4 for the bag that is worn.</param>
    public InventoryItem? GetEquip(int slot) => GetInventory(bag_type.Equipbag).IsExist ? Store.Worn(OwnerObjId, slot) : null;

    public InventoryItem? GetHomeItemByPrefab(string prefab)
    {
        var condition = Store.GetConditionItem(OwnerObjId, bag_type.HomeDepository);
        condition.Prefab = prefab;
        return Store.First(InventoryLookup.FindItem_OwnerId_Bagtype_Prefab, condition);
    }

    /// <summary>Always returns an empty item, unless scripts replace it.</summary>
    public InventoryItem GetItemByPrefab(string prefab) => new();

    /// <summary>The account's items at home. Items without a row in the table are ignored.</summary>
    public List<InventoryItem> GetGlobalItemsByType(int type)
    {
        var found = new List<InventoryItem>();
        foreach (var item in GetInventory(bag_type.HomeDepository).ItemLst)
        {
            if (item.GlobalItemID == 0)
                continue;
            if (DBManager.Getinstance().GetResitem_globalList().GetConfigById(item.GlobalItemID) is not { } row)
                Log.Error($"全局道具错误，ID = {item.GlobalItemID}"); // "Unknown account item"
            else if (row.ItemType == type)
                found.Add(item);
        }
        return found;
    }

    public IInventory GetBigSizeContainer() => GetInventory(bag_type.HomeDepository);

    /// <summary>The bag that players see when they open the unit as a container.</summary>
    public IInventory GetContainer() => GetInventory(bag_type.Inventorybag) is { IsExist: true } bag ? bag : GetInventory(bag_type.Extrabag);

    /// <summary>Clears all bags, so that another unit can use them.</summary>
    public void ClearInventoryPool()
    {
        (ExtraBagId, OwnerObjId, BufferedMaxSize) = (0, 0, 0);
        (beforeWeaponId, beforeArmorId, beforeHatId) = (-1, -1, -1);
        foreach (var bag in inventoryDic.Values)
        {
            bag.ClearBagData();
            bag.ClearInventoryData();
        }
    }

    /// <summary>No sound for the first check: new units already wear their equipment.</summary>
    static void PlayUnlessFirst(string sound, int before)
    {
        if (before >= 0)
            SoundManager.Instance.PlaySfx(sound);
    }

    static string SoundOf(InventoryItem? weapon) =>
        weapon == null ? "new_QZ/UI/ui_drop_generic"
        : goldenPrefabLst.Contains(weapon.Prefab) ? "halvek/equip_item_gold"
        : EquipSound;

    InventoryItem? Find(int itemObjId, bag_type except)
    {
        foreach (var bag in inventoryDic.Values)
        {
            if (bag.Type != except && bag.FindItem(itemObjId) is { } item)
                return item;
        }
        return null;
    }
}
