using Engine;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Does the action that the nearest unit offers without a tool, such as taking, opening, talking or reviving.</summary>
public class InteractionMainBtn(int id, GComponent btn) : InteractionButtonBase(id, btn)
{
    /// <summary>After a shorter pause, in seconds, a press continues the one before, as if the player had held the button.</summary>
    const double Pause = 0.5;

    const int CraneReputation = 4;
    const int HatSlot = 3;

    // Texts
    const int StandUp = 5242009;
    const int GoOutside = 5242011;

    /// <summary>These NPCs only talk to players whose reputation with the cranes is negative, or who wear the crane hat.</summary>
    static readonly string[] shyWalruses = ["walrus01_npc", "walrus02_npc", "walrus03_npc"];

    /// <summary>The actions that a held button repeats. Without a target, it waits for one.</summary>
    static readonly HashSet<Com_Actions> gathering =
    [
        Com_Actions.Invalid, Com_Actions.Chop, Com_Actions.Pick, Com_Actions.Pickup, Com_Actions.Mine, Com_Actions.Harvest, Com_Actions.Steal,
    ];

    /// <summary>What the player has pressed the button for. Invalid until there is a target.</summary>
    Com_Actions pressedAction;

    double releaseTime;

    protected override int MaxShowNum => Manager.MainBtnInteracitonCount is not 0 and var count ? count : 20;

    /// <summary>The player holds the button to gather, or taps it so fast that it is the same.</summary>
    protected bool OnlyGathers => gathering.Contains(pressedAction)
        && (Press != PressState.None || pressedAction != Com_Actions.Invalid && Clock.RealTime < releaseTime + Pause);

    /// <summary>Where the player sits; null if they stand.</summary>
    static HomeInteractiveComponent? Seat => Host.Owner?.Component?.GetComponent<HomeInteractiveComponent>();

    public override void OnPressDown()
    {
        if (!OnlyGathers)
            pressedAction = LockUnitAction;
        base.OnPressDown();
    }

    public override void OnPressUp()
    {
        releaseTime = Clock.RealTime;
        base.OnPressUp();
    }

    public override void OnClick()
    {
        if (pressedAction == Com_Actions.Invalid)
            pressedAction = LockUnitAction;
        NeedAutoClick &= gathering.Contains(LockUnitAction)
            && (LockUnit == null ? Press != PressState.None : HasEffect(LockUnit, LockUnitAction));
        if (Seat is { } seat)
            seat.OnRecvLeftStick(null); // Stand up, as when the player starts to walk.
        else if (LockUnitAction == Com_Actions.Npcaction && Host.InFightState())
            Host.ShowTalk_ntf(InteractionManager.NotInFight);
        else
            base.OnClick();
    }

    protected override void HandleFirstUnit()
    {
        base.HandleFirstUnit();
        if (Seat != null)
            (LockUnit, LockUnitAction) = (Host.Owner, Com_Actions.Sitdown);
    }

    /// <summary>The nearest unit comes first, after a fallen friend beside the player.</summary>
    protected override int Compare(UnitBase one, UnitBase other) =>
        (RankOf(one), one.SqrLengthWithHost).CompareTo((RankOf(other), other.SqrLengthWithHost));

    int RankOf(UnitBase unit)
    {
        const float BesidePlayer = 2.4f;
        HasAction(unit, out var action);
        return action == Com_Actions.Backtolife && unit.SqrLengthWithHost < BesidePlayer * BesidePlayer ? 0
            : IsGoodTarget(unit, action) ? 1
            : 2; // If there is nothing else, a click tells the player why.
    }

    /// <summary>Players know where something has fallen to the ground, even if their figure hides it.</summary>
    protected override bool IsGoodTarget(UnitBase unit, Com_Actions action) =>
        HasEffect(unit, action) && (action == Com_Actions.Pickup || base.IsGoodTarget(unit, action));

    /// <summary>Whether the action would do something now.</summary>
    bool HasEffect(UnitBase unit, Com_Actions action) => IsReady(unit, action) && action switch
    {
        Com_Actions.Npcaction => !Host.InFightState(),
        Com_Actions.Pickup => GameApp.Instance.GameData.Self.BagData.HasRoomFor(unit.Data!.Prefab),
        Com_Actions.Sitdown or Com_Actions.Sleepin =>
            unit.Component?.GetComponent<HomeInteractiveComponent>()?.GetFreeSitPos(out _, out _) != false,
        _ => true,
    };

    /// <summary>Whether the unit lets this player use it. Otherwise, the button is disabled.</summary>
    protected virtual bool IsReady(UnitBase unit, Com_Actions action) =>
        action != Com_Actions.Npcaction || !shyWalruses.Contains(unit.Data!.Prefab)
        || GameApp.Instance.GameData.PrestigeData.prestige.TryGetValue(CraneReputation, out int reputation) && reputation < 0
        || Host.Data!.BagContainer.GetEquip(HatSlot)?.Prefab == "crane_hat";

    /// <summary>
    /// Ghosts can't revive anybody, and living players only revive team members, even while they gather. The player's own seat isn't
    /// marked.
    /// </summary>
    protected override bool Accept(UnitBase unit, Com_Actions action) => unit != Host.Owner
        && (action == Com_Actions.Backtolife ? !Host.IsGhost && Manager.IsTeammate(unit) : !OnlyGathers || Continues(action));

    /// <summary>
    /// While players gather, the button repeats its first action and takes what falls to the ground. Players who fell trees don't want to pick
    /// flowers. But if they have only taken something, they want whatever comes next.
    /// </summary>
    bool Continues(Com_Actions action) => action == pressedAction || action == Com_Actions.Pickup
        || pressedAction is Com_Actions.Invalid or Com_Actions.Pickup && gathering.Contains(action);

    protected override void SetBtnStatus()
    {
        Btn.Enabled = LockUnit != null && IsReady(LockUnit, LockUnitAction);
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
}
