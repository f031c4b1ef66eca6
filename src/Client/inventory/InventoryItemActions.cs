/*
 * Splits an item's actions by their config rows when SetActions runs, and keeps the full list
 * beside the two subsets. GetActionList joins the subsets anew on each call, because the nearest
 * units change, while CanAction ignores distance.
 */
using Google.Protobuf.Collections;
using Tovrin;

namespace Game;

/// <summary>The actions of an item. The config table says which of them need a suitable unit nearby.</summary>
[ForScripts]
public sealed class InventoryItemActions : IInventoryItemActions
{
    readonly List<int> actions = [];
    readonly List<int> selfActions = [];
    readonly List<int> dynamicActions = [];
    /// <summary>
    /// GetActionList refills and returns this list, so a result lasts only until the next call.
    /// </summary>
    readonly List<int> tempActionLst = [];

    public void SetActions(RepeatedField<Com_Actions> actions_)
    {
        actions.Clear();
        selfActions.Clear();
        dynamicActions.Clear();
        foreach (var action in actions_)
        {
            actions.Add((int)action);
            // An action without a row stays in the full list only: CanAction accepts it, but
            // GetActionList omits it.
            if (DBManager.Getinstance().GetResactionbutton((int)action) is not { } button)
                continue;
            if (button.IsSelfAction() || button.IsDeployAction())
                selfActions.Add((int)action);
            else if (button.IsDynamicAction())
                dynamicActions.Add((int)action);
        }
    }

    public bool CanAction(int action) => actions.Contains(action);

    public List<int> GetActionList()
    {
        tempActionLst.Clear();
        tempActionLst.AddRange(selfActions);
        var interaction = GameApp.Instance.InteractionManager;
        float range = interaction.DefaultPreselectDistance;
        foreach (int action in dynamicActions)
        {
            // Both sides are squared distances. If no unit is found, comparing null gives false
            // and the action is left out.
            if (interaction.NearestActUnit((Com_Actions)action)?.SqrLengthWithHost < range * range)
                tempActionLst.Add(action);
        }
        return tempActionLst;
    }

    public List<int> GetDymaticActionLst() => dynamicActions;

    public List<int> GetNoFilterActionList() => actions;

    public void Destroy()
    {
        actions.Clear();
        selfActions.Clear();
        dynamicActions.Clear();
        tempActionLst.Clear();
    }
}
