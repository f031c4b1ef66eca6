using System.Diagnostics.CodeAnalysis;
using Game;
using Google.Protobuf.Collections;
using Tovrin;

namespace Inventorys;

// Finds items by their actions.
public sealed partial class InventoryLookup
{
    static readonly HashSet<int> noItems = [];

    /// <summary>The ids of the items that can be used for each action.</summary>
    readonly Dictionary<Com_Actions, HashSet<int>> canActionItemLst = new(128);
    /// <summary>The ids of the items on which each action can be used.</summary>
    readonly Dictionary<Com_Actions, HashSet<int>> canBeActionItemLst = new(128);

    readonly Pool<ActionItemMsg> groups = new(static () => new ActionItemMsg(), static group => group.Clear());
    readonly List<ActionItemMsg> tempActionItemLst = [];
    readonly Dictionary<string, ActionItemMsg> tempActionItemLookup = [];
    readonly HashSet<int> listedIds = [];

    /// <summary>Call this before the item's own lists change: they are used to find the old entries.</summary>
    /// <param name="isCanAction">True for the actions of the item, false for those that can be used on it.</param>
    public void SetActionItem(int itemObjId, RepeatedField<Com_Actions> actions, bool isCanAction)
    {
        RemoveItemActions(itemObjId, isCanAction);
        var index = IndexOf(isCanAction);
        foreach (var action in actions)
        {
            if (!index.TryGetValue(action, out var items))
                index[action] = items = [];
            items.Add(itemObjId);
        }
    }

    /// <summary>Clears all entries. The server then sends the items again.</summary>
    public void ClearCanActionDataWhenSceneChanged()
    {
        canActionItemLst.Clear();
        canBeActionItemLst.Clear();
    }

    /// <summary>Several actions can share a button. Finds the player's items for those that a unit offers, each item once.</summary>
    /// <param name="excelID">The id of the shared button's row in the table Resactionbutton_merge.</param>
    /// <returns>Null if the unit is gone.</returns>
    public List<ActionItemWithSAction>? GetActionListByActionAndId(int unitObjId, int excelID)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId((uint)unitObjId) is not { Alive: true } unit)
            return null;
        var merged = DBManager.Getinstance().GetResactionbutton_mergeList();
        int button = merged.CalMergeID(excelID);
        var found = new List<ActionItemWithSAction>();
        listedIds.Clear();
        foreach (var action in unit.Data.actions)
        {
            if (merged.FindMergeID((int)action) != button || !canActionItemLst.TryGetValue(action, out var items))
                continue;
            foreach (int id in items)
            {
                if (IsOwn(id, out var item) && listedIds.Add(id))
                    found.Add(new ActionItemWithSAction(item, action));
            }
        }
        return found;
    }

    /// <summary>The player's items for several actions, grouped by prefab if they can't be worn. The next call reuses the list.</summary>
    /// <param name="isCanAction">True for items that the player can use for the action, false for items on which it can be used.</param>
    public List<ActionItemMsg> GetActionsItemsLst(List<Com_Actions> actions, bool isCanAction)
    {
        ClearGroups();
        foreach (var action in actions)
        {
            foreach (int id in ItemsOf(action, isCanAction))
            {
                if (!IsOwn(id, out var item) || !listedIds.Add(id))
                    continue;
                bool isWearable = item.EquipSlot != 0;
                var group = GroupOf(item, isSeparate: isWearable);
                if (group.FirstItemObjId == id)
                    group.Action = action;
                if (isWearable)
                    group.Percent = item.UseLeft;
                else
                    group.ItemCount += item.Num;
            }
        }
        return tempActionItemLst;
    }

    /// <summary>The player's items for an action, grouped by prefab unless they wear out. The next call reuses the list.</summary>
    /// <inheritdoc cref="GetActionsItemsLst"/>
    public List<ActionItemMsg> GetActionItemsLst(Com_Actions action, bool isCanAction)
    {
        ClearGroups();
        foreach (int id in ItemsOf(action, isCanAction))
        {
            if (!IsOwn(id, out var item))
                continue;
            var group = GroupOf(item, isSeparate: item.IsUseLeft);
            group.ItemCount += item.Num;
            if (item.IsUseLeft)
                (group.IsUseLeft, group.Percent) = (true, item.UseLeft);
        }
        return tempActionItemLst;
    }

    public int ToInt(Com_Actions action) => (int)action;

    Dictionary<Com_Actions, HashSet<int>> IndexOf(bool isCanAction) => isCanAction ? canActionItemLst : canBeActionItemLst;

    HashSet<int> ItemsOf(Com_Actions action, bool isCanAction) => IndexOf(isCanAction).GetValueOrDefault(action) ?? noItems;

    void RemoveItemActions(int itemObjId, bool isCanAction)
    {
        if (Get(itemObjId) is not { } item)
            return;
        if (isCanAction)
        {
            foreach (int action in item.Actions.GetNoFilterActionList())
                canActionItemLst.GetValueOrDefault((Com_Actions)action)?.Remove(itemObjId);
        }
        else
        {
            foreach (var action in item.BeActions)
                canBeActionItemLst.GetValueOrDefault(action)?.Remove(itemObjId);
        }
    }

    /// <summary>Whether the player carries the item.</summary>
    bool IsOwn(int id, [NotNullWhen(true)] out InventoryItem? item)
    {
        item = Get(id);
        return item is { GlobalItemID: 0, ItemObjId: not 0 }
            && item.OwnerObjId == GameApp.Instance.UnitManager.Self?.Data?.UserObjId;
    }

    ActionItemMsg GroupOf(InventoryItem item, bool isSeparate)
    {
        if (!isSeparate && tempActionItemLookup.TryGetValue(item.Prefab, out var existing))
            return existing;
        var group = groups.Get();
        (group.FirstItemObjId, group.PrefabName) = (item.ItemObjId, item.Prefab);
        if (!isSeparate)
            tempActionItemLookup[item.Prefab] = group;
        tempActionItemLst.Add(group);
        return group;
    }

    void ClearGroups()
    {
        foreach (var group in tempActionItemLst)
            groups.Release(group);
        tempActionItemLst.Clear();
        tempActionItemLookup.Clear();
        listedIds.Clear();
    }
}
