using PallixResource;
using Tovrin;

namespace Game;

/// <summary>An action for which a window opens.</summary>
[ForScripts]
public sealed class FUIActionInfo
{
    /// <summary>0: clicked, 1: pressed, 2: released.</summary>
    public int buttonState { get; private set; }

    public Com_Actions actionTypes { get; private set; }

    public UnitBase? targetUnit { get; private set; }

    public string itemPrefab { get; private set; } = "";

    /// <summary>The table row that names the window.</summary>
    public Resaction_ui? actionUIEntity { get; private set; }

    public void Convert(NetActionCmdInfo command, Resaction_ui row)
    {
        buttonState = DInteractionUtil.StateOf(command.BtnState);
        actionTypes = command.Action;
        targetUnit = GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit);
        itemPrefab = command.ItemPrefab ?? "";
        actionUIEntity = row;
    }
}
