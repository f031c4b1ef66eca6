using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Does the action that the nearest unit offers without a tool, such as taking, opening, talking or reviving.</summary>
public class InteractionMainBtn(int id, GComponent btn) : InteractionButtonBase(id, btn)
{
    const int CraneReputation = 4;
    const int HatSlot = 3;

    /// <summary>The id of the text "Stand up".</summary>
    const int StandUp = 5242009;

    /// <summary>The id of the text "Go outside".</summary>
    const int GoOutside = 5242011;

    /// <summary>These NPCs only talk to players whose reputation with the cranes is negative, or who wear the crane hat.</summary>
    static readonly string[] shyWalruses = ["walrus01_npc", "walrus02_npc", "walrus03_npc"];

    /// <summary>
    /// While the button is held, the first action can be followed by these, but not by opening a chest or starting a conversation.
    /// </summary>
    static readonly HashSet<Com_Actions> gathering =
        [Com_Actions.Chop, Com_Actions.Pick, Com_Actions.Pickup, Com_Actions.Mine, Com_Actions.Harvest, Com_Actions.Steal];

    /// <summary>The action that the button had when the player pressed it.</summary>
    Com_Actions pressedAction;

    /// <summary>How many targets are marked at once.</summary>
    protected virtual int MaxShowNum => Manager.MainBtnInteracitonCount is not 0 and var count ? count : 20;

    protected override bool RepeatsWhileHeld => true;

    /// <summary>Where the player sits; null if they stand.</summary>
    static HomeInteractiveComponent? Seat => Host.Owner?.Component?.GetComponent<HomeInteractiveComponent>();

    public override void OnPressDown()
    {
        pressedAction = LockUnitAction;
        base.OnPressDown();
    }

    public override void OnClick()
    {
        if (Seat is { } seat)
        {
            // A held button mustn't make the player stand up and sit down again and again.
            if (Reason != ClickReason.Held)
                seat.OnRecvLeftStick(null); // Stand up, as when the player starts to walk.
        }
        else if (LockUnitAction == Com_Actions.Npcaction && Host.InFightState())
            Host.ShowTalk_ntf(InteractionManager.NoTalkInFight);
        else if (Reason != ClickReason.Held || LockUnitAction == pressedAction || gathering.Contains(LockUnitAction))
        {
            // Otherwise, players who hold the button would go to bed again and again.
            NeedAutoClick &= gathering.Contains(LockUnitAction);
            base.OnClick();
        }
    }

    protected override void HandleFirstUnit()
    {
        base.HandleFirstUnit();
        if (Seat != null)
        {
            (LockUnit, LockUnitAction) = (Host.Owner, Com_Actions.Sitdown);
            return;
        }
        foreach (var unit in AllMyTargets)
        {
            if (HasAction(unit, out var action) && IsPreferred(unit, action))
                (LockUnit, LockUnitAction) = (unit, action);
        }
    }

    /// <summary>Whether the button uses a unit instead of a closer one.</summary>
    bool IsPreferred(UnitBase unit, Com_Actions action)
    {
        const float BesidePlayer = 2.4f;
        bool isBeside = unit.SqrLengthWithHost < BesidePlayer * BesidePlayer;
        return LockUnitAction switch
        {
            Com_Actions.Backtolife => false,
            _ when action == Com_Actions.Backtolife => isBeside,
            Com_Actions.Pick or Com_Actions.Rummage when action == Com_Actions.Pickup => isBeside,
            Com_Actions.Sleepin => gathering.Contains(action),
            Com_Actions.Sitdown => action == Com_Actions.Npcaction && (isBeside || IsGoal(unit)),
            Com_Actions.Rummage or Com_Actions.Openhomebuilding => action == Com_Actions.Npcaction && IsGoal(unit),
            Com_Actions.Npcaction => action == Com_Actions.Npcaction && isBeside && HasQuest(unit) && !HasQuest(LockUnit!),
            _ => false,
        };
    }

    /// <summary>Whether a quest leads there.</summary>
    static bool IsGoal(UnitBase unit) => GameApp.Instance.TaskManager.LeadsTo(unit.Data!.Prefab);

    static bool HasQuest(UnitBase npc) => IsGoal(npc) || GameApp.Instance.NpcManager.HasQuest(npc.Data!.Prefab);

    /// <summary>Ghosts can't revive anybody, and living players only revive team members. The player's own seat isn't marked.</summary>
    protected override bool Accept(UnitBase unit) =>
        unit != Host.Owner && (!unit.Data!.CanAction(Com_Actions.Backtolife) || !Host.IsGhost && Manager.IsTeammate(unit));

    protected override void HandleFinalePreSelectList()
    {
        int remaining = MaxShowNum;
        foreach (var unit in AllMyTargets)
        {
            if (remaining-- <= 0)
                return;
            if (Manager.FinalPreSelectList.Contains(unit.Data!.UserObjId))
                remaining++;
            else
                Manager.FinalPreSelectList.Add(unit.Data.UserObjId);
        }
    }

    protected override void SetBtnStatus()
    {
        Btn.Enabled = LockUnit != null && CanTalkTo(LockUnit);
        ChangeIcon();
    }

    protected override int NameOf(Com_Actions action) => Seat != null ? StandUp
        : action == Com_Actions.Switchworld && GameApp.Instance.LevelManager?.LevelType == LevelTypeE.interior ? GoOutside
        : base.NameOf(action);

    protected virtual void ChangeIcon() => ShowAction(LockUnitAction, LockUnitAction switch
    {
        Com_Actions.NpcInteraction or Com_Actions.Npcaction => "ui://MainWnd/talk",
        Com_Actions.Backtolife or Com_Actions.Remoteresurrect => "ui://MainWnd/btn_resurrection",
        _ => "ui://MainWnd/btn_grab",
    });

    bool CanTalkTo(UnitBase unit) =>
        LockUnitAction != Com_Actions.Npcaction || !shyWalruses.Contains(unit.Data!.Prefab)
        || GameApp.Instance.GameData.PrestigeData.prestige.TryGetValue(CraneReputation, out int reputation) && reputation < 0
        || Host.Data!.BagContainer.GetEquip(HatSlot)?.Prefab == "crane_hat";
}
