/*
 * Moves the lock through the attack button's same-prefab targets and shows the icon of the current
 * one. The lock is the manager's CurrentLockObjectID: a click sets it, and a long press, detected
 * by polling in Update, resets it to 0. Outside lock mode, Update only hides the button.
 */
using Engine;
using Engine.Ui;

namespace Game;

/// <summary>A click locks the next enemy. A long press unlocks the current one.</summary>
public sealed class InteractionSwitchBtn(int id, GComponent btn) : InteractionButtonBase(id, btn)
{
    const string NoPicture = "ui://Resources/target";

    const double LongPress = 0.15;

    string shownPrefab = "";

    static InteractionAttackBtn? AttackBtn => Manager.Find(InteractionManager.AttackButton) as InteractionAttackBtn;

    public override void Update()
    {
        if (!Manager.IsLockModel)
        {
            Btn.Visible = false;
            return;
        }
        if (!Host.InControl())
            SetBtnStatus();
        HandleLongPress();
    }

    public override void OnClick()
    {
        AllMyTargets.Clear();
        AllMyTargets.AddRange((AttackBtn?.TargetsHasSamePrefab ?? [])
            .Where(enemy => enemy.Alive && !Config.SwitchBlackItems.Contains(enemy.Data.Prefab)));
        if (AllMyTargets.Count == 0)
            return;
        // With 3 targets, a lock on index 2 wraps to 0; a locked enemy missing from the list gives
        // -1 + 1 = 0. A non-empty list implies that AttackBtn exists.
        var next = Manager.CurrentLockObjectID != 0
            ? AllMyTargets[(AllMyTargets.FindIndex(static enemy => enemy == Manager.Locked) + 1) % AllMyTargets.Count]
            : AllMyTargets.Find(static enemy => enemy == AttackBtn!.LockUnit);
        if (next != null)
            Manager.CurrentLockObjectID = next.Data!.UserObjId;
    }

    /// <summary>Shows a unit's icon, if there is one.</summary>
    public void ResetBtnImge(UnitBase? unit)
    {
        string prefab = unit is { Alive: true } ? unit.Data.Prefab : "";
        // Returning before shownPrefab changes lets a hidden button load the icon once visible, so
        // SetBtnStatus sets Visible first.
        if (!Btn.Visible || prefab == shownPrefab || Btn.GetChild("atkIcon") is not GLoader picture)
            return;
        shownPrefab = prefab;
        picture.Url = GameApp.Instance.FairyManager.GetItemURL("Resources", prefab) ?? NoPicture;
    }

    protected override void SetBtnStatus()
    {
        if (AttackBtn is not { } attack)
            return;
        Btn.Visible = attack.Btn.Visible;
        // A dead locked enemy gives way to the attack button's target.
        var shown = Manager.Locked is { Alive: true } locked ? locked : attack.LockUnit;
        Btn.Enabled = shown is { Alive: true };
        ResetBtnImge(shown);
    }

    void HandleLongPress()
    {
        if (Press != PressState.Short || Clock.RealTime - PressTime < LongPress)
            return;
        // Leaving Short makes the unlock run once per press.
        Press = PressState.Long;
        Manager.CurrentLockObjectID = 0;
        Manager.StopPathLogic();
    }
}
