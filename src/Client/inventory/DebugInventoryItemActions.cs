/*
 * Passes calls on to a private InventoryItemActions and writes the lists from GetActionList and
 * GetDymaticActionLst into a text buffer on the way. ToString shows the item's prefab with
 * whichever of these was requested last.
 */
using System.Text;
using Google.Protobuf.Collections;
using Tovrin;

namespace Game;

/// <summary>For debugging: assign this to an item to record its latest list of actions.</summary>
[ForScripts]
public sealed class DebugInventoryItemActions : IInventoryItemActions
{
    readonly InventoryItem debugItem;
    readonly InventoryItemActions actions = new();
    readonly StringBuilder sb = new();

    public DebugInventoryItemActions(InventoryItem debugItem)
    {
        this.debugItem = debugItem;
        // Copies the unfiltered actions that the item has now, so create this object before
        // assigning it to the item.
        actions.SetActions([.. debugItem.Actions.GetNoFilterActionList().Select(static action => (Com_Actions)action)]);
    }

    public void SetActions(RepeatedField<Com_Actions> actions_) => actions.SetActions(actions_);

    public bool CanAction(int action) => actions.CanAction(action);

    public List<int> GetActionList() => Record(actions.GetActionList());

    public List<int> GetDymaticActionLst() => Record(actions.GetDymaticActionLst());

    public List<int> GetNoFilterActionList() => actions.GetNoFilterActionList();

    public void Destroy()
    {
        actions.Destroy();
        sb.Clear();
    }

    public override string ToString() => $"{debugItem.Prefab} {sb}";

    List<int> Record(List<int> list)
    {
        // Clearing first drops the previous list. Two actions A and B give "{A,B,}", an empty list
        // "{}".
        sb.Clear().Append('{');
        foreach (int action in list)
            sb.Append((Com_Actions)action).Append(',');
        sb.Append('}');
        return list;
    }
}
