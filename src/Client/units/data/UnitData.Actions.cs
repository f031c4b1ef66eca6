using Tovrin;

namespace Game;

public sealed partial class UnitData
{
    /// <summary>The actions that players can use on this unit, by priority.</summary>
    public List<Com_Actions> actions { get; } = [];

    /// <summary>The result of <see cref="GetBubbleActions"/>.</summary>
    public List<Com_Actions> bubbleActions { get; } = [];

    public static int getActionpri(Com_Actions action) => action switch
    {
        Com_Actions.Fireunionshow => -1,
        Com_Actions.Bubbleshow => 0,
        Com_Actions.Button2 => 1,
        _ => 2,
    };

    public static int actionSortFunc(Com_Actions a, Com_Actions b) => getActionpri(a).CompareTo(getActionpri(b));

    public void SetActions(IList<Com_Actions> list)
    {
        actions.Clear();
        actions.AddRange(list);
        actions.Sort(actionSortFunc);
    }

    public void ClearActions() => actions.Clear();

    public bool CanAction(Com_Actions action) => actions.Contains(action);

    /// <summary>Does nothing, unless scripts replace it.</summary>
    public void DebugActions() { }

    /// <summary>The actions that a bubble over the unit offers. Always returns the same list.</summary>
    public List<Com_Actions> GetBubbleActions()
    {
        bubbleActions.Clear();
        foreach (var action in actions)
        {
            if (DBManager.Getinstance().GetResactionbutton((int)action) is { } button && button.IsBubbleAction())
                bubbleActions.Add(action);
        }
        return bubbleActions;
    }
}
