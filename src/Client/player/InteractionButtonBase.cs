using Engine;
using Engine.Ui;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// An action button of the main window. In each frame it chooses a target among the units around the player and shows the action.
/// After a click, the player walks to the target and performs the action. All times are in real time.
/// </summary>
[ForScripts]
public abstract class InteractionButtonBase
{
    /// <summary>The time between repeated clicks, in seconds. A press that ends before the first of them counts as a click.</summary>
    const double ClickTime = 0.2;

    readonly HashSet<string> samePrefabs = [];
    readonly Comparison<UnitBase> betterFirst;
    (int, string)? shownNameAndIcon;
    double lastClickTime;

    protected InteractionButtonBase(int id, GComponent btn)
    {
        (ID, Btn) = (id, btn);
        betterFirst = Compare;
        Config = DBManager.Getinstance().GetResActBtnCfgList().GetConfig(id) ?? new ResActBtnCfg();
        if (Config.BtnID != id)
            Log.Error($"The action button {id} has no row in the table of action buttons");
        btn.OnTouchBegin.Add(OnTouchBegin);
        btn.OnTouchEnd.Add(OnTouchEnd);
    }

    protected enum PressState
    {
        None,

        /// <summary>The press counts as a click when the player releases the button.</summary>
        Short,

        /// <summary>The button repeats its click.</summary>
        Long,
    }

    /// <summary>The id that tables and scripts use.</summary>
    public int ID { get; }

    public GComponent Btn { get; }

    /// <summary>Scripts can disable the button.</summary>
    public bool BtnCanInteraction { get; set; } = true;

    /// <summary>The actions that the player has now and that belong to this button.</summary>
    public HashSet<Com_Actions> MyActions { get; } = [];

    /// <summary>The possible targets, the best first. Only one good target of each kind is listed.</summary>
    public List<UnitBase> AllMyTargets { get; } = [];

    /// <summary>The chosen target.</summary>
    public UnitBase? LockUnit { get; protected set; }

    public Com_Actions LockUnitAction { get; protected set; }

    /// <summary>The click is repeated automatically.</summary>
    public bool NeedAutoClick { get; set; }

    protected PressState Press { get; set; }

    protected double PressTime { get; private set; }

    protected ResActBtnCfg Config { get; }

    /// <summary>How many targets are marked at once.</summary>
    protected virtual int MaxShowNum => int.MaxValue;

    /// <summary>A held button repeats its click. This one doesn't stop when the player releases it.</summary>
    protected virtual bool RepeatsAfterRelease => false;

    protected static InteractionManager Manager => GameApp.Instance.InteractionManager;

    protected static PlayerSelf Host => GameApp.Instance.UnitManager.Self!;

    /// <summary>Disconnects the button from the mouse.</summary>
    public virtual void Clear()
    {
        Btn.OnTouchBegin.Remove(OnTouchBegin);
        Btn.OnTouchEnd.Remove(OnTouchEnd);
    }

    public virtual void OnPressDown()
    {
        Press = PressState.Short;
        PressTime = lastClickTime = Clock.RealTime;
        Manager.BreakAutoClickState();
        NeedAutoClick = true;
    }

    public virtual void OnPressUp()
    {
        // Players who run tap the button while they turn. But if they have held it and run away, the release isn't a click.
        bool isClick = Press == PressState.Short && (NeedAutoClick || Clock.RealTime < PressTime + ClickTime);
        Press = PressState.None;
        if (isClick)
            Host.DoWhenFree(Click, evenIfLocked: true);
        NeedAutoClick &= RepeatsAfterRelease;
    }

    public virtual void OnClick()
    {
        if (LockUnit is not { Alive: true } target || !BtnCanInteraction || !Btn.Touchable || !Btn.Visible)
            return;
        lastClickTime = Clock.RealTime;
        Do(LockUnitAction, target);
    }

    /// <summary>Walks to a unit, and does one of the button's actions there.</summary>
    internal void Do(Com_Actions action, UnitBase unit) => Manager.TargetPathfinding(
        new NetActionCmdInfo(
            TargetUnit: unit.Data!.UserObjId, Action: action, BtnState: BtnState.Click, BtnID: ID, PathFindOverCall: PathFindOverCall),
        GetInterationDistance(unit, action));

    /// <summary>The player moves. The button stops what it repeats, but if it is held without a target, it still waits for one.</summary>
    internal void OnMove() => NeedAutoClick &= Press != PressState.None && LockUnit == null;

    /// <summary>A click by a script.</summary>
    public void OnClickSimu()
    {
        NeedAutoClick = true;
        Click();
    }

    public virtual void Update()
    {
        HandleBtnInteractionUnits();
        HandleFirstUnit();
        HandleFinalePreSelectList();
        if (!Host.InControl())
            SetBtnStatus();
        HandleAutoClick();
    }

    /// <summary>No action of the player is running on the server.</summary>
    public bool CheckServerCurrentIdle() => Manager.CurrentAction == Com_Actions.Invalid;

    /// <summary>Collects those of the player's actions that belong to this button.</summary>
    public void HandleBtnActions(HashSet<Com_Actions> all)
    {
        MyActions.Clear();
        foreach (var action in all)
        {
            if (ResactionbuttonExtension.FromCatch((int)action).ButtonSlot == ID)
                MyActions.Add(action);
        }
    }

    /// <summary>The first action of this button that a unit offers.</summary>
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

    // Scripts can use these to sort units, or to notice changes of the target.

    public int SortDistance(UnitBase a, UnitBase b) => a.SqrLengthWithHost.CompareTo(b.SqrLengthWithHost);

    /// <summary>Sorts by the criteria in the button's table row. Units that meet a criterion come last.</summary>
    public int SortLock(UnitBase a, UnitBase b) => TargetOrder.CompareValues(a, b, Config.LTargetFilterLst);

    /// <summary>A hash that changes with the target, its action, and the positions of target and player.</summary>
    public long GetCurrentTargetHashCode()
    {
        long code = (int)LockUnitAction * 32L;
        if (LockUnit is { Alive: true, Skin.Position: var target })
            code += unchecked(LockUnit.Data.UserObjId * 8) + 2 * (int)target.X + (int)target.Y + (int)target.Z;
        var player = Host.Skin!.Position;
        return code + 4 * (int)player.X + (int)player.Y + 2 * (int)player.Z;
    }

    /// <summary>Called when the action is sent to the server.</summary>
    public virtual void PathFindOverCall(UnitBase? unit) { }

    /// <summary>The distance from which the action is possible.</summary>
    public virtual float GetInterationDistance(UnitBase unit, Com_Actions action) => InteractionManager.ActionRange(Host, unit, action);

    protected virtual void HandleBtnInteractionUnits() => CollectTargets(Manager.FilterTargetList, Manager.DefaultPreselectDistance);

    /// <summary>Collects the possible targets.</summary>
    protected void CollectTargets(List<UnitBase> units, float range)
    {
        AllMyTargets.Clear();
        samePrefabs.Clear();
        foreach (var unit in units)
        {
            if (unit.SqrLengthWithHost >= range * range || Config.LPreSelectBlackLst.Contains(unit.Data!.Prefab)
                || !InteractionHelper.CheckInLightArea(unit))
                continue;
            if (!HasAction(unit, out var action))
                OnUnitWithoutAction(unit, samePrefabs);
            else if (Accept(unit, action) && (!IsGoodTarget(unit, action) || samePrefabs.Add(unit.Data.Prefab)))
                AllMyTargets.Add(unit);
        }
    }

    /// <summary>Whether a unit that offers an action of this button is a possible target.</summary>
    protected virtual bool Accept(UnitBase unit, Com_Actions action) => true;

    /// <summary>Whether the unit stands for all others of its kind. Otherwise, a farther one may be a better target.</summary>
    protected virtual bool IsGoodTarget(UnitBase unit, Com_Actions action) => !GameApp.Instance.UnitManager.IsBehindSelf(unit);

    /// <summary>Called for each unit that offers no action of this button.</summary>
    /// <param name="prefabs">The kinds that are already among the targets.</param>
    protected virtual void OnUnitWithoutAction(UnitBase unit, HashSet<string> prefabs) { }

    /// <summary>Sorts the possible targets, the best first. By default, that is the nearest.</summary>
    protected virtual int Compare(UnitBase one, UnitBase other) => SortDistance(one, other);

    protected virtual void HandleFirstUnit()
    {
        (LockUnit, LockUnitAction) = (null, Com_Actions.Invalid);
        if (AllMyTargets.Count == 0)
            return;
        AllMyTargets.Sort(betterFirst);
        ChooseTarget(AllMyTargets[0]);
    }

    protected void ChooseTarget(UnitBase unit)
    {
        HasAction(unit, out var action);
        (LockUnit, LockUnitAction) = (unit, action);
    }

    /// <summary>Adds the possible targets to the units that are marked on the screen.</summary>
    protected virtual void HandleFinalePreSelectList()
    {
        var marked = Manager.FinalPreSelectList;
        int before = marked.Count;
        foreach (var unit in AllMyTargets)
        {
            if (marked.Count - before < MaxShowNum && !marked.Contains(unit.Data!.UserObjId))
                marked.Add(unit.Data.UserObjId);
        }
    }

    /// <summary>Updates how the button looks.</summary>
    protected virtual void SetBtnStatus() { }

    /// <summary>The id of the text that names an action; 0 if there is none.</summary>
    protected virtual int NameOf(Com_Actions action) => ResactionbuttonExtension.FromCatch((int)action).ButtonNameID;

    /// <summary>Shows the icon and name of an action.</summary>
    /// <param name="defaultIcon">For actions without an icon in the tables.</param>
    protected void ShowAction(Com_Actions action, string defaultIcon)
    {
        string icon = ResactionbuttonExtension.FromCatch((int)action).Wndicon is { Length: > 0 } own ? own : defaultIcon;
        int name = NameOf(action);
        if (shownNameAndIcon == (name, icon))
            return;
        shownNameAndIcon = (name, icon);
        Btn.SetText(name == 0 ? "" : $"{name}");
        if (Btn.GetChild("icon") is not GLoader picture || picture.Url == icon)
            return;
        picture.Url = icon;
        Btn.GetTransition("change_anim")?.Play();
    }

    /// <summary>Clicks as if the player had just pressed the button, although they may have released it.</summary>
    void Click()
    {
        if (LockUnit is { Alive: false })
        {
            // The server has just removed the target, and the button chooses the next one later in this frame.
            Host.Postpone(Click);
            return;
        }
        var press = Press;
        Press = PressState.Short;
        OnClick();
        Press = press;
    }

    void HandleAutoClick()
    {
        if (!NeedAutoClick || Host.IsLocked() || Host.IsCasting || !CheckServerCurrentIdle() || Clock.RealTime - lastClickTime < ClickTime)
            return;
        if (Press != PressState.None)
            Press = PressState.Long;
        OnClick();
    }

    void OnTouchBegin(EventContext context)
    {
        if (context.InputEvent.Button == 0)
            OnPressDown();
    }

    void OnTouchEnd(EventContext context) => OnPressUp();
}
