using Engine;
using Engine.Ui;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// What a button of the main window does: in every frame it chooses among the units around the player one that it could act on,
/// and shows that. A click walks there and does it. All its times are real time.
/// </summary>
[ForScripts]
public abstract class InteractionButtonBase
{
    /// <summary>Seconds; what is held longer isn't clicked, and what is done again waits as long.</summary>
    const double ClickTime = 0.2;

    readonly HashSet<string> samePrefabs = [];
    readonly Comparison<UnitBase> betterFirst;
    (Com_Actions, string)? shown;
    double lastClickTime;

    /// <summary>Some frame has seen that the press takes longer than a click.</summary>
    bool isHeld;

    protected InteractionButtonBase(int id, GComponent btn)
    {
        (ID, Btn) = (id, btn);
        betterFirst = (one, other) => TargetOrder.Compare(one, other, Filters);
        Config = DBManager.Getinstance().GetResActBtnCfgList().GetConfig(id) ?? new ResActBtnCfg();
        if (Config.BtnID != id)
            Log.Error($"The action button {id} has no row that says how it chooses");
        btn.OnTouchBegin.Add(HearPress);
        btn.OnTouchEnd.Add(HearRelease);
    }

    /// <summary>By which tables and scripts know it.</summary>
    public int ID { get; }

    public GComponent Btn { get; }

    /// <summary>Scripts can take away its effect.</summary>
    public bool BtnCanInteraction { get; set; } = true;

    /// <summary>What the player can do just now with this button.</summary>
    public HashSet<Com_Actions> MyActions { get; } = [];

    /// <summary>Whom it could act on, the best first; one of each kind.</summary>
    public List<UnitBase> AllMyTargets { get; } = [];

    /// <summary>Whom it would act on.</summary>
    public UnitBase? LockUnit { get; protected set; }

    public Com_Actions LockUnitAction { get; protected set; }

    /// <summary>It clicks itself again and again.</summary>
    public bool NeedAutoClick { get; set; }

    /// <summary>The last click came from a script or a key.</summary>
    protected bool IsSiumClick { get; private set; }

    protected bool IsPressed { get; set; }

    /// <summary>The player has pressed it, and has not quite let go.</summary>
    protected bool IsFingerClicked { get; private set; }

    protected double PressTime { get; private set; }

    protected ResActBtnCfg Config { get; }

    /// <summary>By what it tells better targets from worse ones, the weightiest first.</summary>
    protected virtual FilterBehaviour[] Filters { get; } = [FilterBehaviour.Normal];

    /// <summary>As long as it is held, it goes on doing the same.</summary>
    protected virtual bool RepeatsWhileHeld => false;

    protected static InteractionManager Manager => GameApp.Instance.InteractionManager;

    protected static PlayerSelf Host => GameApp.Instance.UnitManager.Self!;

    /// <summary>It no longer hears touches.</summary>
    public virtual void Clear()
    {
        Btn.OnTouchBegin.Remove(HearPress);
        Btn.OnTouchEnd.Remove(HearRelease);
    }

    public virtual void OnPressDown()
    {
        IsPressed = IsFingerClicked = true;
        isHeld = false;
        PressTime = lastClickTime = Clock.RealTime;
        Manager.BreakAutoClickState();
        if (RepeatsWhileHeld)
            NeedAutoClick = true;
    }

    public virtual void OnPressUp()
    {
        IsPressed = false;

        // However long a frame took in which it was let go.
        if (!isHeld && !Host.Postpone(ClickByFinger))
            ClickByFinger();
        IsFingerClicked = false;
        if (RepeatsWhileHeld)
            NeedAutoClick = false;
    }

    public virtual void OnClick()
    {
        if (LockUnit is not { Alive: true } target || !BtnCanInteraction)
        {
            IsPressed = false;
            return;
        }
        lastClickTime = Clock.RealTime;
        var command = new NetActionCmdInfo(
            TargetUnit: target.Data.UserObjId, Action: LockUnitAction, BtnState: BtnState.Click, BtnID: ID,
            PathFindOverCall: PathFindOverCall);
        Manager.TargetPathfinding(command, GetInterationDistance(target, LockUnitAction));
    }

    /// <summary>A click that the player makes with a key, or a script.</summary>
    public void OnClickSimu()
    {
        NeedAutoClick = IsSiumClick = true;
        OnClick();
        IsSiumClick = false;
    }

    public virtual void Update()
    {
        HandleBtnInteractionUnits();
        HandleFirstUnit();
        HandleFinalePreSelectList();
        if (!Host.InControl())
            SetBtnStatus();
        isHeld |= IsPressed && Clock.RealTime - PressTime >= ClickTime;
        HandleAutoClick();
    }

    /// <summary>Takes those of the player's actions that belong to it.</summary>
    public void HandleBtnActions(HashSet<Com_Actions> all)
    {
        MyActions.Clear();
        foreach (var action in all)
        {
            if (ResactionbuttonExtension.FromCatch((int)action).ButtonSlot == ID)
                MyActions.Add(action);
        }
    }

    /// <summary>The first thing that it could do with a unit.</summary>
    public bool HasAction(UnitBase unit, out Com_Actions action)
    {
        action = Com_Actions.Invalid;
        foreach (var offered in unit.Data!.actions)
        {
            if (offered == Com_Actions.Invalid || !MyActions.Contains(offered))
                continue;
            action = offered;
            return true;
        }
        return false;
    }

    // For scripts that sort units themselves, or want to know whether anything about the target has changed.

    /// <summary>Whichever is nearer to the player comes first.</summary>
    public int SortDistance(UnitBase a, UnitBase b) => a.SqrLengthWithHost.CompareTo(b.SqrLengthWithHost);

    /// <summary>By what the button's row names. Whom a quality is true of comes after the others.</summary>
    public int SortLock(UnitBase a, UnitBase b) => TargetOrder.CompareValues(a, b, Config.LTargetFilterLst);

    /// <summary>Another one whenever the target, its action, or the place of either has changed by a step.</summary>
    public long GetCurrentTargetHashCode()
    {
        long code = (int)LockUnitAction * 32L;
        if (LockUnit is { Alive: true, Skin.Position: var target })
            code += unchecked(LockUnit.Data.UserObjId * 8) + 2 * (int)target.X + (int)target.Y + (int)target.Z;
        var player = Host.Skin!.Position;
        return code + 4 * (int)player.X + (int)player.Y + 2 * (int)player.Z;
    }

    /// <summary>The server is asked for what it was clicked for.</summary>
    public virtual void PathFindOverCall(UnitBase? unit) { }

    /// <summary>From how near it can act.</summary>
    public virtual float GetInterationDistance(UnitBase unit, Com_Actions action) => InteractionManager.ReachOf(Host, unit, action);

    protected virtual void HandleBtnInteractionUnits() => CollectTargets(Manager.FilterTargetList, Manager.DefaultPreselectDistance);

    /// <summary>Takes those that it could act on.</summary>
    protected void CollectTargets(List<UnitBase> units, float range)
    {
        AllMyTargets.Clear();
        samePrefabs.Clear();
        foreach (var unit in units)
        {
            if (unit.SqrLengthWithHost >= range * range || Config.LPreSelectBlackLst.Contains(unit.Data!.Prefab)
                || !InteractionHelper.CheckInLightArea(unit))
                continue;
            if (!HasAction(unit, out _))
                Refuse(unit, samePrefabs);
            else if (Accept(unit) && samePrefabs.Add(unit.Data.Prefab))
                AllMyTargets.Add(unit);
        }
    }

    /// <summary>Whether it may act on a unit that offers one of its actions.</summary>
    protected virtual bool Accept(UnitBase unit) => true;

    /// <summary>A unit that offers none of its actions.</summary>
    /// <param name="prefabs">The kinds of which there is one already.</param>
    protected virtual void Refuse(UnitBase unit, HashSet<string> prefabs) { }

    protected virtual void HandleFirstUnit()
    {
        (LockUnit, LockUnitAction) = (null, Com_Actions.Invalid);
        if (AllMyTargets.Count == 0)
            return;
        AllMyTargets.Sort(betterFirst);
        LockUnit = AllMyTargets[0];
        HasAction(LockUnit, out var action);
        LockUnitAction = action;
    }

    /// <summary>Lets its targets be marked on the screen.</summary>
    protected virtual void HandleFinalePreSelectList()
    {
        foreach (var unit in AllMyTargets)
        {
            if (!Manager.FinalPreSelectList.Contains(unit.Data!.UserObjId))
                Manager.FinalPreSelectList.Add(unit.Data.UserObjId);
        }
    }

    /// <summary>Shows whether it can act, and what it would do.</summary>
    protected virtual void SetBtnStatus() { }

    /// <summary>Shows an action's own picture and name, if its row has them.</summary>
    /// <param name="usualIcon">For those without a picture.</param>
    protected void ShowAction(Com_Actions action, string usualIcon)
    {
        if (shown == (action, usualIcon))
            return;
        shown = (action, usualIcon);
        var row = ResactionbuttonExtension.FromCatch((int)action);
        string icon = row.Wndicon.Length > 0 ? row.Wndicon : usualIcon;
        Btn.SetText(row.ButtonNameID == 0 ? "" : $"{row.ButtonNameID}");
        if (Btn.GetChild("icon") is not GLoader picture || picture.Url == icon)
            return;
        picture.Url = icon;
        Btn.GetTransition("change_anim")?.Play();
    }

    void ClickByFinger()
    {
        IsFingerClicked = true;
        OnClick();
        IsFingerClicked = false;
    }

    void HandleAutoClick()
    {
        if (NeedAutoClick && !Host.IsLocked() && Manager.IsServerIdle && Clock.RealTime - lastClickTime >= ClickTime)
            OnClick();
    }

    void HearPress(EventContext context)
    {
        if (context.InputEvent.Button == 0)
            OnPressDown();
    }

    void HearRelease(EventContext context)
    {
        if (IsFingerClicked)
            OnPressUp();
    }
}
