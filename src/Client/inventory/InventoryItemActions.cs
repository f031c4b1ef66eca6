using Google.Protobuf.Collections;
using Tovrin;

namespace Game;

/// <summary>What an item can do, as numbers of actions.</summary>
[ForScripts]
public sealed class InventoryItemActions
{
    readonly List<int> actions = [];
    readonly List<int> selfActions = [];
    readonly List<int> dynamicActions = [];
    readonly List<int> tempActionLst = [];

    public void SetActions(RepeatedField<Com_Actions> actions_)
    {
        actions.Clear();
        selfActions.Clear();
        dynamicActions.Clear();
        foreach (var action in actions_)
        {
            actions.Add((int)action);
            if (DBManager.Getinstance().GetResactionbutton((int)action) is not { } button)
                continue;
            if (button.IsSelfAction() || button.IsDeployAction())
                selfActions.Add((int)action);
            else if (button.IsDynamicAction())
                dynamicActions.Add((int)action);
        }
    }

    public bool CanAction(int action) => actions.Contains(action);

    /// <summary>What can be done with it here and now: by itself, or with something near. The list is the same each time.</summary>
    public List<int> GetActionList()
    {
        tempActionLst.Clear();
        tempActionLst.AddRange(selfActions);
        foreach (int action in dynamicActions)
        {
            if (GameApp.Instance.InteractionManager.NearestActUnit((Com_Actions)action) != null)
                tempActionLst.Add(action);
        }
        return tempActionLst;
    }

    /// <summary>What takes something else in the world.</summary>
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
