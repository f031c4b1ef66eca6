using Engine;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>Does the action that the nearest unit offers without a tool, such as taking, opening, talking or reviving.</summary>
public class InteractionMainBtn(int id, GComponent btn) : InteractionButtonBase(id, btn)
{
    /// <summary>For this many seconds after gathering, a press only continues that, as if the player had held the button.</summary>
    const double Pause = 0.5;

    /// <summary>For this many seconds after gathering something, players want more of it before anything else.</summary>
    const double SameAgain = 3;

    /// <summary>A rank: see <see cref="RankOf"/>.</summary>
    protected const int MoreOfTheSame = 1;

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

    /// <summary>What the player has pressed the button for, or gathers after a click.</summary>
    Com_Actions pressedAction;

    /// <summary>When the player last held the button or gathered something.</summary>
    double activeAt;

    protected override int MaxShowNum => Manager.MainBtnInteracitonCount is not 0 and var count ? count : 20;

    /// <summary>The player holds the button to gather, or presses it again and again.</summary>
    protected bool OnlyGathers => HasGathered(Pause) || Press != PressState.None && gathering.Contains(pressedAction);

    /// <summary>Where the player sits; null if they stand.</summary>
    static HomeInteractiveComponent? Seat => Host.Owner?.Component?.GetComponent<HomeInteractiveComponent>();

    public override void OnPressDown()
    {
        if (!OnlyGathers)
            pressedAction = LockUnitAction;
        if (LockUnit != null)
            activeAt = Clock.RealTime;
        base.OnPressDown();
    }

    public override void OnClick()
    {
        if (pressedAction == Com_Actions.Invalid)
            pressedAction = LockUnitAction;
        NeedAutoClick &= gathering.Contains(LockUnitAction) && (LockUnit == null || HasEffect(LockUnit, LockUnitAction));
        if (Seat is { } seat)
            seat.OnRecvLeftStick(null); // Stand up, as when the player starts to walk.
        else if (LockUnitAction == Com_Actions.Npcaction && Host.InFightState())
            Host.ShowTalk_ntf(InteractionManager.NotInFight);
        else
            base.OnClick();
    }

    protected override void HandleFirstUnit()
    {
        bool isGathering = !CheckServerCurrentIdle() && gathering.Contains(Manager.CurrentAction);
        if (isGathering && Press == PressState.None && (!HasGathered(SameAgain) || !Continues(Manager.CurrentAction)))
            pressedAction = Manager.CurrentAction;
        if (isGathering || Press == PressState.Long || Press != PressState.None && LockUnit != null)
            activeAt = Clock.RealTime;
        base.HandleFirstUnit();
        if (Seat != null)
            (LockUnit, LockUnitAction) = (Host.Owner, Com_Actions.Sitdown);
    }

    /// <summary>The button uses the unit with the lowest rank, and the nearest one of these.</summary>
    protected override int Compare(UnitBase one, UnitBase other) =>
        (RankOf(one), one.SqrLengthWithHost).CompareTo((RankOf(other), other.SqrLengthWithHost));

    /// <summary>Whether the player has gathered something in the last seconds.</summary>
    bool HasGathered(double seconds) =>
        pressedAction != Com_Actions.Invalid && gathering.Contains(pressedAction) && Clock.RealTime < activeAt + seconds;

    /// <summary>Lower ranks come first.</summary>
    protected int RankOf(UnitBase unit)
    {
        const float BesidePlayer = 2.4f;
        HasAction(unit, out var action);
        if (action == Com_Actions.Backtolife && unit.SqrLengthWithHost < BesidePlayer * BesidePlayer)
            return 0;
        if (!HasEffect(unit, action))
            return 4; // If there is nothing else, a click tells the player why.
        bool isLoot = action == Com_Actions.Pickup;
        if (!isLoot && GameApp.Instance.UnitManager.IsBehindSelf(unit))
            return 3; // Players mean what they see. But they know where something has fallen to the ground.
        return HasGathered(SameAgain) && (isLoot || action == pressedAction) ? MoreOfTheSame : 2;
    }

    bool HasEffect(UnitBase unit, Com_Actions action) => IsReady(unit, action) && action switch
    {
        Com_Actions.Npcaction => !Host.InFightState(),
        Com_Actions.Pickup => GameApp.Instance.GameData.Self.BagData.HasRoomFor(unit.Data!.Prefab),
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
    /// flowers. If they have held it since they took something, they want whatever comes next.
    /// </summary>
    bool Continues(Com_Actions action) => action == pressedAction || action == Com_Actions.Pickup || gathering.Contains(action)
        && (pressedAction == Com_Actions.Invalid || pressedAction == Com_Actions.Pickup && Press == PressState.Long);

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
