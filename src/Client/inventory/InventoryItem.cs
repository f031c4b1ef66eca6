using Google.Protobuf.Collections;
using Inventorys;
using Tovrin;

namespace Game;

/// <summary>An item, or a stack of them, in a bag.</summary>
[ForScripts]
public sealed class InventoryItem : ObjectPoolItem<InventoryItem>
{
    /// <summary>The item's unique id on the server.</summary>
    public int ItemObjId { get; set; }

    /// <summary>The unit that has the item.</summary>
    public int OwnerObjId { get; set => Move(ref field, value); }

    /// <summary>The client's bag, which can be a part of the server's.</summary>
    public bag_type BagType { get; set => Move(ref field, value); }

    /// <summary>The slot in the client's bag.</summary>
    public int Index { get; set; }

    /// <summary>Despite its name, one of the client's bags: the one to which the item was added, or from which it was last moved.</summary>
    public bag_type WebType { get; set; }

    /// <summary>The slot in the server's bag.</summary>
    public int WebIndex { get; set; }

    /// <summary>The kind of item.</summary>
    public string Prefab { get; set; } = "";

    public string Name { get; private set; } = "";

    public string IconName { get; private set; } = "";

    public int TemplateId { get; private set; }

    /// <summary>Not 0 for items that belong to the account instead of the role.</summary>
    public int GlobalItemID { get; set; }

    public int Num { get; private set; }

    /// <summary>Whether the item wears out.</summary>
    public bool IsUseLeft { get; private set; }

    /// <summary>The durability. New items have 100.</summary>
    public int UseLeft { get; private set; }

    public int Fresh { get; private set; }

    public int FreshSpeed { get; private set; }

    public bool Iswet { get; private set; }

    public int Skillcd { get; private set; }

    public int GetTime { get; private set; }

    public int BagOwnerGid { get; private set; }

    /// <summary>The slot in which the item can be worn, see <see cref="InventoryContainer.GetEquip"/>; 0 if it can't.</summary>
    public int EquipSlot { get; private set; }

    /// <summary>The actions that this item can be used for.</summary>
    public IInventoryItemActions Actions { get; set; } = new InventoryItemActions();

    /// <summary>The actions that can be used on this item.</summary>
    public List<Com_Actions> BeActions { get; } = [];

    /// <summary>Higher for items that were added later; 0 if the item isn't in <see cref="InventoryLookup"/>.</summary>
    internal int Order { get; set; }

    public void SetItemData(bag_type webBagType, int ownerObjId, Common_Item item)
    {
        (ItemObjId, OwnerObjId) = (item.ItemObjid, ownerObjId);
        SetClientBagTypeAndIndex(ownerObjId, webBagType, item.Index);
        (GetTime, Num, UseLeft, IsUseLeft) = (item.Gettime, item.Num, item.Useleft, item.Isuseleft);
        (Fresh, FreshSpeed, Iswet, Skillcd) = (item.Fresh, item.FreshSpeed, item.Iswet, item.Skillcd);
        (Prefab, Name, IconName) =
            (item.PrefabName, Common_Item.NameOr(item.ShowName), Common_Item.IconOr(item.IconName, item.PrefabName));
        (EquipSlot, GlobalItemID, BagOwnerGid) = (item.EquipSlot, item.GlobalitemTemplateid, item.BagOwnerGid);
        TemplateId = DBManager.Getinstance().GetResitem_templateList().GetItem(Prefab)?.ID ?? item.Templateid;
        SetActions(item.Acions, item.Beacions);
    }

    /// <summary>Replaces both lists of actions.</summary>
    public void SetActions(RepeatedField<Com_Actions> actions, RepeatedField<Com_Actions> beActions)
    {
        // Update the lookup first: it finds its old entries through the item's old lists.
        InventoryLookup.Instance.SetActionItem(ItemObjId, actions, isCanAction: true);
        InventoryLookup.Instance.SetActionItem(ItemObjId, beActions, isCanAction: false);
        Actions.SetActions(actions);
        SetBeActions(beActions);
    }

    public void SetBeActions(RepeatedField<Com_Actions> actions)
    {
        BeActions.Clear();
        BeActions.AddRange(actions);
    }

    /// <summary>Moves the item to a slot of the server's bag. Does nothing if the owner has no such slot.</summary>
    public void SetClientBagTypeAndIndex(int ownerObjId, bag_type webType, int webIndex)
    {
        if (InventoryLookup.Instance.FindClientSlot(ownerObjId, webType, webIndex, out var type, out int index))
            (BagType, Index, WebType, WebIndex) = (type, index, webType, webIndex);
    }

    /// <summary>Changes one field.</summary>
    /// <param name="fieldNum">The field's number in <see cref="Common_Item"/>. Other numbers are ignored.</param>
    public void RefreshField(int fieldNum, int intVal, string strVal)
    {
        switch (fieldNum)
        {
            case Common_Item.IndexFieldNumber: SetClientBagTypeAndIndex(OwnerObjId, BagType, intVal); break;
            case Common_Item.GettimeFieldNumber: GetTime = intVal; break;
            case Common_Item.NumFieldNumber: Num = intVal; break;
            case Common_Item.TemplateidFieldNumber: TemplateId = intVal; break;
            case Common_Item.UseleftFieldNumber: UseLeft = intVal; break;
            case Common_Item.FreshFieldNumber: Fresh = intVal; break;
            case Common_Item.FreshSpeedFieldNumber: FreshSpeed = intVal; break;
            case Common_Item.IswetFieldNumber: Iswet = intVal != 0; break;
            case Common_Item.IsuseleftFieldNumber: IsUseLeft = intVal != 0; break;
            case Common_Item.PrefabNameFieldNumber: Prefab = strVal; break;
            case Common_Item.IconNameFieldNumber: IconName = Common_Item.IconOr(strVal, Prefab); break;
            case Common_Item.ShowNameFieldNumber: Name = Common_Item.NameOr(strVal); break;
            case Common_Item.EquipSlotFieldNumber: EquipSlot = intVal; break;
            case Common_Item.SkillcdFieldNumber: Skillcd = intVal; break;
            case Common_Item.BagOwnerGidFieldNumber: BagOwnerGid = intVal; break;
            case Common_Item.GlobalitemTemplateidFieldNumber: GlobalItemID = intVal; break;
        }
    }

    /// <summary>Converts the item to the server's format. The caller must return the message to its pool.</summary>
    public Common_Item Convert2Proto()
    {
        var item = Common_Item.ZGet();
        foreach (int action in Actions.GetNoFilterActionList())
            item.Acions.Add((Com_Actions)action);
        (item.ItemObjid, item.BagOwnerGid, item.Type, item.Index) = (ItemObjId, BagOwnerGid, WebType, WebIndex);
        (item.PrefabName, item.ShowName, item.IconName) = (Prefab, Name, IconName);
        (item.Num, item.Useleft, item.Isuseleft, item.EquipSlot) = (Num, UseLeft, IsUseLeft, EquipSlot);
        (item.Fresh, item.FreshSpeed, item.Iswet, item.Skillcd) = (Fresh, FreshSpeed, Iswet, Skillcd);
        (item.Gettime, item.Templateid, item.GlobalitemTemplateid) = (GetTime, TemplateId, GlobalItemID);
        return item;
    }

    public void ClearFields()
    {
        (ItemObjId, OwnerObjId, Index, WebIndex, GlobalItemID) = (0, 0, 0, 0, 0);
        (GetTime, Num, TemplateId, UseLeft, Fresh, EquipSlot) = (0, 0, 0, 0, 0, 0);
        (BagType, WebType) = (bag_type.Invalid, bag_type.Invalid);
        Prefab = Name = IconName = "";
        Actions.Destroy();
    }

    public override void poolRecycle()
    {
        base.poolRecycle();
        ClearFields();
    }

    /// <summary>Changes the owner or the bag, by which <see cref="InventoryLookup"/> groups the items.</summary>
    void Move<T>(ref T target, T value)
    {
        if (EqualityComparer<T>.Default.Equals(target, value))
            return;
        InventoryLookup.Instance.RemoveFromBag(this);
        target = value;
        InventoryLookup.Instance.AddToBag(this);
    }
}
