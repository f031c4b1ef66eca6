using PallixResource;

namespace Game;

/// <summary>Determines the type of an action from its row in the table.</summary>
[ForScripts]
public static class ResactionbuttonExtension
{
    const int AttackButton = 1;
    const int MainButton = 2;
    const int SubButton = 3;

    /// <summary>Used for all actions that aren't in the table.</summary>
    public static readonly Resactionbutton EmptyAction = new();

    /// <summary>The table's row for an action. Never null, because servers may send actions that aren't in the table.</summary>
    public static Resactionbutton FromCatch(int action) =>
        DBManager.Getinstance().GetResactionbuttonList().Find(action) ?? EmptyAction;

    public static bool IsAttackAction(this Resactionbutton row) => row.ButtonSlot == AttackButton;

    public static bool IsMainBtnAction(this Resactionbutton row) => row.ButtonSlot == MainButton;

    public static bool IsSubBtnAction(this Resactionbutton row) => row.ButtonSlot == SubButton;

    public static bool IsInteractiveAction(this Resactionbutton row) => !row.IsAttackAction();

    /// <summary>Whether the target is the player's own character.</summary>
    public static bool IsSelfAction(this Resactionbutton row) => row.IsUseItem == 1;

    public static bool IsDynamicAction(this Resactionbutton row) =>
        row.ButtonSlot == 0 && !row.IsSelfAction() && !row.IsDeployAction();

    public static bool IsDeployAction(this Resactionbutton row) => row.DeployWidget == 1;

    public static bool IsUIAction(this Resactionbutton row) => row.IsDeployAction();

    public static bool IsBubbleAction(this Resactionbutton row) => row.BubbleBtnSlot == 1;

    public static bool IsClickAction(this Resactionbutton row) => row.ClickAction == 1;
}
