using PallixResource;
using Tovrin;

namespace Game;

/// <summary>Hands an action to the window in which the player goes on with it.</summary>
[ForScripts]
public sealed class FUIActionInfo
{
    /// <summary>0: clicked, 1: pressed, 2: let go.</summary>
    public int buttonState { get; private set; }

    public Com_Actions actionTypes { get; private set; }

    public UnitBase? targetUnit { get; private set; }

    public string itemPrefab { get; private set; } = "";

    /// <summary>Says which window.</summary>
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
