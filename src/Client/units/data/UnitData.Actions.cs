using Tovrin;

namespace Game;

public sealed partial class UnitData
{
    /// <summary>What can be done with it, the most urgent first.</summary>
    public List<Com_Actions> actions { get; } = [];

    /// <summary>The answer of <see cref="GetBubbleActions"/>.</summary>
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

    /// <summary>For scripts, which put their own in its place.</summary>
    public void DebugActions() { }

    /// <summary>Those that are offered in a bubble over the unit. The list is the same each time.</summary>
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
