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

    static readonly HashSet<Com_Actions> gathering =
        [Com_Actions.Chop, Com_Actions.Pick, Com_Actions.Pickup, Com_Actions.Mine, Com_Actions.Harvest, Com_Actions.Steal];

    /// <summary>The player has pressed the button to gather. While they hold it, it does nothing else, such as opening a chest.</summary>
    protected bool OnlyGathers { get; private set; }

    /// <summary>
    /// The first action that a held button has done; otherwise <see cref="Com_Actions.Invalid"/>. The button only repeats this, and takes
    /// what falls to the ground: a player who fells trees doesn't want to pick flowers.
    /// </summary>
    Com_Actions repeatedAction;

    /// <summary>How many targets are marked at once.</summary>
    protected virtual int MaxShowNum => Manager.MainBtnInteracitonCount is not 0 and var count ? count : 20;

    protected override bool RepeatsWhileHeld => true;

    /// <summary>Where the player sits; null if they stand.</summary>
    static HomeInteractiveComponent? Seat => Host.Owner?.Component?.GetComponent<HomeInteractiveComponent>();

    public override void OnPressDown()
    {
        OnlyGathers = LockUnitAction == Com_Actions.Invalid || gathering.Contains(LockUnitAction);
        base.OnPressDown();
    }

    public override void OnPressUp()
    {
        (OnlyGathers, repeatedAction) = (false, Com_Actions.Invalid);
        base.OnPressUp();
    }

    public override void OnClick()
    {
        bool gathers = IsGathering(LockUnitAction);
        if (!Btn.Touchable || OnlyGathers && !gathers)
            return;
        if (OnlyGathers && repeatedAction == Com_Actions.Invalid)
            repeatedAction = LockUnitAction;
        NeedAutoClick &= gathers;
        Act();
    }

    protected virtual void Act()
    {
        if (Seat is { } seat)
            seat.OnRecvLeftStick(null); // Stand up, as when the player starts to walk.
        else if (LockUnitAction == Com_Actions.Npcaction && Host.InFightState())
            Host.ShowTalk_ntf(InteractionManager.NoTalkInFight);
        else
            base.OnClick();
    }

    /// <summary>
    /// Chooses the nearest unit whose action would have an effect now, but a fallen friend beside the player comes first. If there is none,
    /// the nearest unit stays the target, and a click tells the player why nothing happens.
    /// </summary>
    protected override void HandleFirstUnit()
    {
        const float BesidePlayer = 2.4f;
        base.HandleFirstUnit();
        if (Seat != null)
        {
            (LockUnit, LockUnitAction) = (Host.Owner, Com_Actions.Sitdown);
            return;
        }
        bool isFound = false;
        foreach (var unit in AllMyTargets)
        {
            HasAction(unit, out var action);
            bool isFallenBeside = action == Com_Actions.Backtolife && unit.SqrLengthWithHost < BesidePlayer * BesidePlayer;
            if (isFallenBeside || !isFound && HasEffect(unit, action))
                (LockUnit, LockUnitAction, isFound) = (unit, action, true);
            if (isFallenBeside)
                return;
        }
    }

    bool IsGathering(Com_Actions action) =>
        gathering.Contains(action) && (repeatedAction == Com_Actions.Invalid || action == repeatedAction || action == Com_Actions.Pickup);

    bool HasEffect(UnitBase unit, Com_Actions action) => (!OnlyGathers || IsGathering(action)) && IsReady(unit, action)
        && action switch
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
