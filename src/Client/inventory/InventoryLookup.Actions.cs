using System.Diagnostics.CodeAnalysis;
using Game;
using Google.Protobuf.Collections;
using Tovrin;

namespace Inventorys;

/// <summary>Which items can do an action, and to which it can be done.</summary>
public sealed partial class InventoryLookup
{
    static readonly HashSet<int> noItems = [];

    readonly Dictionary<Com_Actions, HashSet<int>> canActionItemLst = new(128);
    readonly Dictionary<Com_Actions, HashSet<int>> canBeActionItemLst = new(128);

    readonly Pool<ActionItemMsg> groups = new(static () => new ActionItemMsg(), static group => group.Clear());
    readonly List<ActionItemMsg> tempActionItemLst = [];
    readonly Dictionary<string, ActionItemMsg> tempActionItemLookup = [];
    readonly HashSet<int> listed = [];

    /// <summary>Goes by what the item's own lists still say to find where it was before.</summary>
    /// <param name="isCanAction">Whether these are what it can do, or what can be done to it.</param>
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

    /// <summary>Nothing is listed until the server names it again.</summary>
    public void ClearCanActionDataWhenSceneChanged()
    {
        canActionItemLst.Clear();
        canBeActionItemLst.Clear();
    }

    /// <summary>The player's items for a button that stands for several actions, each once.</summary>
    /// <param name="excelID">Which merged button.</param>
    /// <returns>None when the unit is gone.</returns>
    public List<ActionItemWithSAction>? GetActionListByActionAndId(int unitObjId, int excelID)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId((uint)unitObjId) is not { Alive: true } unit)
            return null;
        var merged = DBManager.Getinstance().GetResactionbutton_mergeList();
        int button = merged.CalMergeID(excelID);
        var found = new List<ActionItemWithSAction>();
        listed.Clear();
        foreach (var action in unit.Data.actions)
        {
            if (merged.FindMergeID((int)action) != button || !canActionItemLst.TryGetValue(action, out var items))
                continue;
            foreach (int id in items)
            {
                if (IsOwn(id, out var item) && listed.Add(id))
                    found.Add(new ActionItemWithSAction(item, action));
            }
        }
        return found;
    }

    /// <summary>The player's items for some actions by kind; each worn one stands alone. The list is the same each time.</summary>
    public List<ActionItemMsg> GetActionsItemsLst(List<Com_Actions> actions, bool isCanAction)
    {
        ClearGroups();
        foreach (var action in actions)
        {
            foreach (int id in ItemsOf(action, isCanAction))
            {
                if (!IsOwn(id, out var item) || !listed.Add(id))
                    continue;
                bool worn = item.EquipSlot != 0;
                var group = GroupOf(item, alone: worn);
                if (group.FirstItemObjId == id)
                    group.Action = action;
                if (worn)
                    group.Percent = item.UseLeft;
                else
                    group.ItemCount += item.Num;
            }
        }
        return tempActionItemLst;
    }

    /// <summary>The player's items for an action by kind; each that wears out stands alone. The list is the same each time.</summary>
    public List<ActionItemMsg> GetActionItemsLst(Com_Actions action, bool isCanAction)
    {
        ClearGroups();
        foreach (int id in ItemsOf(action, isCanAction))
        {
            if (!IsOwn(id, out var item))
                continue;
            var group = GroupOf(item, alone: item.IsUseLeft);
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

    /// <summary>Whether the player has it with him.</summary>
    bool IsOwn(int id, [NotNullWhen(true)] out InventoryItem? item)
    {
        item = Get(id);
        return item is { GlobalItemID: 0, ItemObjId: not 0 }
            && item.OwnerObjId == GameApp.Instance.UnitManager.Self?.Data?.UserObjId;
    }

    ActionItemMsg GroupOf(InventoryItem item, bool alone)
    {
        if (!alone && tempActionItemLookup.TryGetValue(item.Prefab, out var known))
            return known;
        var group = groups.Get();
        (group.FirstItemObjId, group.PrefabName) = (item.ItemObjId, item.Prefab);
        if (!alone)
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
        listed.Clear();
    }
}
