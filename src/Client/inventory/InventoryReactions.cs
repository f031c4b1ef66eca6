/*
 * Applies the server's messages about bags, crafting and recipes to the client's data. A full bag
 * message replaces nothing by itself here: it goes to the unit's container, which stores it and
 * then runs its checks. A list of single changes runs through Apply, which collects the touched
 * bags in changedBags; one notice for each of them follows when the whole list is done. Recipe
 * messages go to RecipeData.
 */
using Inventorys;
using Tovrin;

namespace Game;

// Reactions to messages about items and recipes.
public sealed partial class GTovrinProtocolImpl
{
    /// <summary>The bags in the latest message, in the order of their first change.</summary>
    readonly List<(int OwnerObjId, bag_type Type)> changedBags = [];

    protected override void ON_Server_All_Bag_Ntf(Server_All_Bag_Ntf message)
    {
        // A message for an unknown unit, or one without bags, is dropped. Unlike BagsOf, this also
        // accepts a unit that isn't alive.
        if (GameApp.Instance.UnitManager.GetUnitByObjId((uint)message.OwnerObjid)?.Data?.BagContainer is not { } bags)
            return;
        // The items are stored first, so that both checks below see the new contents.
        bags.SetInventoryData(message);
        bags.CheckInventoryOpenState(message);
        bags.CheckWeaponAndNotify(message);
    }

    /// <summary>Also raises the event of <see cref="Server_All_Bag_Ntf"/> for each changed bag, without the items.</summary>
    protected override void ON_Server_Update_BagList(Server_Update_BagList message)
    {
        // The list is reused between messages, so the bags of the previous one must go first.
        changedBags.Clear();
        foreach (var change in message.Updatelist)
        {
            if (BagsOf(change.OwnerObjid) is { } bags)
                Apply(change, bags);
        }
        // Runs after all changes, so listeners see the final state, and three changes in one bag
        // raise one notice instead of three.
        foreach (var (owner, type) in changedBags)
        {
            // Looked up again, because the unit may have died or gone since its change was
            // applied, for instance through a listener of an earlier notice.
            if (BagsOf(owner) is not { } bags)
                continue;
            var notice = new Server_All_Bag_Ntf
            {
                Type = type, OwnerObjid = owner, ExtraId = bags.ExtraBagId, Maxsize = bags.GetInventory(type).MaxSize,
            };
            bags.CheckInventoryOpenState(notice);
            bags.CheckWeaponAndNotify(notice);
            DispatchNetMsg((uint)ServerMessageID.ServerAllBagNtf, notice);
        }
    }

    /// <summary>The server only sends this for the local player's items.</summary>
    protected override void ON_Server_Item_Actions_Change(Server_Item_Actions_Change message) =>
        GameApp.Instance.GameData.Self.BagData.GetInventoryItem(message.ItemObjid)?.SetActions(message.Actions, message.Beactions);

    protected override void ON_Server_Manufacture_Rsp(Server_Manufacture_Rsp message)
    {
        // Any result but 0 leaves the recipes as they are and plays no sound.
        if (message.Ret != 0)
            return;
        SoundManager.Instance.PlaySfx("/HUD/collect_newitem");
        GameApp.Instance.GameData.RecipeData.MergeLockedRecipe(message.RecipeName);
    }

    protected override void ON_Server_Query_Recipe_Status_Rsp(Server_Query_Recipe_Status_Rsp message)
    {
        var recipes = GameApp.Instance.GameData.RecipeData;
        recipes.SetUnLockedRecipe(message.PermanentUnlockingStatus);
        recipes.SetTaskId(message.TaskId);
    }

    static InventoryContainer? BagsOf(int owner) =>
        GameApp.Instance.UnitManager.GetUnitByObjId((uint)owner) is { Alive: true } unit ? unit.Data.BagContainer : null;

    /// <summary>
    /// One change can update an item, delete one, add one and announce one, in that order. Each
    /// step has its own condition, so a change may use only some of them.
    /// </summary>
    void Apply(Server_Update_Bag change, InventoryContainer bags)
    {
        if (change.Key != 0 && change.Itemobjid != 0)
        {
            var changed = bags.GetInventoryItem(change.Itemobjid);
            changed?.RefreshField(change.Key, change.Valint, change.Valstr);
            MarkChanged(changed?.BagType ?? bag_type.Invalid);
        }
        // The bag is noted before the deletion, while the item can still be read.
        if (bags.GetInventoryItem(change.DelObj) is { } deleted)
        {
            MarkChanged(deleted.BagType);
            bags.DeleteInventoryItem(change.DelObj);
        }
        if (change.Additem is { } added)
        {
            // An item that is already there, or whose slot doesn't exist on the client, ends the
            // whole change: nothing is added, marked or announced.
            if (bags.GetInventoryItem(added.ItemObjid) != null
                || !InventoryLookup.Instance.FindClientSlot(change.OwnerObjid, added.Type, added.Index, out var type, out _))
                return;
            bags.SetInventoryItem(change.OwnerObjid, type, added);

            // The client can divide a bag of the server into several. Scripts may wait for changes of either.
            MarkChanged(type);
            // If both types are the same, MarkChanged ignores this second call.
            MarkChanged(added.Type);
        }
        if (change.Isshowget)
            ShowNewItem(change, bags);

        void MarkChanged(bag_type type)
        {
            if (!changedBags.Contains((change.OwnerObjid, type)))
                changedBags.Add((change.OwnerObjid, type));
        }
    }

    /// <summary>Shows the player a new item.</summary>
    void ShowNewItem(Server_Update_Bag change, InventoryContainer bags)
    {
        // Without an item id the news is the added item itself; otherwise it is the existing item,
        // converted to a message.
        var newItem = change.Itemobjid == 0 ? change.Additem : bags.GetInventoryItem(change.Itemobjid)?.Convert2Proto();
        var notice = new Server_Bag_Ntf { ReasonType = item_reason_type.PickUp };
        if (newItem != null)
            notice.Addinfo.Add(newItem);
        DispatchNetMsg((uint)ServerMessageID.ServerBagNtf, notice);
        // Returned only after the dispatch, as listeners read it. An added item still belongs to
        // the change and isn't returned here.
        if (change.Itemobjid != 0)
            newItem?.PushToPool(); // the message from Convert2Proto
    }
}
