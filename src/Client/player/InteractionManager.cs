using System.Numerics;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>
/// Finds out in every frame what the player can do with what is around him. The action buttons choose from it, the server does
/// it, and until then the player's unit walks there.
/// </summary>
[ForScripts]
public sealed partial class InteractionManager
{
    public const int AttackButton = 1;
    public const int MainButton = 2;
    public const int ToolButton = 3;
    public const int SwitchButton = 101;

    static readonly Comparison<UnitBase> nearerFirst =
        static (one, other) => one.SqrLengthWithHost.CompareTo(other.SqrLengthWithHost);

    /// <summary>The script's names of the buttons.</summary>
    static readonly Dictionary<string, int> buttonNames = new()
    {
        ["attack_btn"] = AttackButton,
        ["main_btn"] = MainButton,
        ["sub_btn"] = ToolButton,
        ["ui_cancel_lock_atk_btn"] = SwitchButton,
    };

    readonly Dictionary<Com_Actions, UnitBase> nearestForAction = [];
    readonly HashSet<Com_Actions> hostAllActions = [];
    readonly List<UnitBase> summons = [];
    readonly HashSet<string> shownSummonKinds = [];

    /// <summary>In the order in which scripts made them known, which is that in which they choose.</summary>
    readonly List<InteractionButtonBase> buttons = [];

    /// <summary>For scripts: a list of its own for each of them.</summary>
    public static InteractionManager Instance => GameApp.Instance.InteractionManager;

    /// <summary>What one can act on, the nearest first.</summary>
    public List<UnitBase> FilterTargetList { get; } = [];

    /// <summary>What the buttons want to be marked on the screen. For scripts, as <see cref="GetPreSelectionInfo"/>.</summary>
    public List<uint> FinalPreSelectList { get; } = [];

    /// <summary>What the player could work on with another tool.</summary>
    public List<uint> GraySelectList { get; } = [];

    /// <summary>The numbers of the players in the team, one's own included. Scripts fill it.</summary>
    public List<long> MyTeammates { get; } = [];

    /// <summary>What fights for the team, the nearest first. For scripts, as <see cref="ShowSummonNameList"/>.</summary>
    public List<uint> UnitSummonList { get; } = [];

    /// <summary>One of each kind.</summary>
    public List<uint> ShowSummonNameList { get; } = [];

    /// <summary>Units that hate the player as he made them hate another.</summary>
    public HashSet<uint> HatredLst { get; } = [];

    /// <summary>Where who has died can come back to life, as the server said last.</summary>
    public List<Vector3> PartralPositions { get; } = [];

    /// <summary>How far away something may be that buttons offer.</summary>
    public float DefaultPreselectDistance { get; set; } = 5;

    /// <summary>For scripts to say: the player is at somebody else's home.</summary>
    public bool IsFriendHome { get; set; }

    /// <summary>Of how many things the main button shows at once that it could act on them.</summary>
    public int MainBtnInteracitonCount { get; set; } = 5;

    static PlayerSelf? Host => GameApp.Instance.UnitManager.Self;

    /// <summary>None when the player is elsewhere.</summary>
    static HomeWorldMap? Home => GameApp.Instance.LevelManager?.WorldMap as HomeWorldMap;

    static List<UnitBase> AllUnits => GameApp.Instance.UnitManager.UnitLst;

    // For scripts, which hold up their own timers, or the whole game, while they show something.
    public static void DisableLuaTimer() => LuaTimers.sDisable = true;

    public static void EnableLuaTimer() => LuaTimers.sDisable = false;

    public static void DisableNetMsg() => Stage.Paused = true;

    public static void EnableNetMsg() => Stage.Paused = false;

    public void Initial() => GameApp.Instance.UnitManager.UnitMade += HomeInteractiveComponent.AddTo;

    /// <summary>Everything that follows depends on what comes before.</summary>
    public void Update()
    {
        if (Host is not { Alive: true } host)
            return;
        FinalPreSelectList.Clear();
        GraySelectList.Clear();
        CollectHostActions(host);
        foreach (var button in buttons)
            button.HandleBtnActions(hostAllActions);
        HandleStep1FilterTargetList(host);
        HandleSummonerList();
        CalNearestCanActionUnit();
        TryReleaseCurrentLockUnit();

        // What a click leads to may replace buttons.
        for (int i = 0; i < buttons.Count; i++)
        {
            if (!buttons[i].Btn.Disposed)
                buttons[i].Update();
        }
        DoPathArrived(needFind: true);
        FinalPreSelectList.AddRange(GraySelectList);
        AutoClearDayLock();
    }

    /// <summary>Forgets what belongs to the level that is left. Scripts make the buttons known again in the next one.</summary>
    public void Clear()
    {
        ForgetDying();
        nearestForAction.Clear();
        FilterTargetList.Clear();
        hostAllActions.Clear();
        foreach (var button in buttons)
            button.Clear();
        buttons.Clear();
        ClearBufferInfo();

        // Its numbers are those of other units in the next one.
        (netActType, netUnit) = (Com_Actions.Invalid, 0);
        HatredLst.Clear();
        CurrentLockObjectID = 0;
        FinalPreSelectList.Clear();
    }

    /// <summary>The nearest unit with which that can be done.</summary>
    public UnitBase? NearestActUnit(Com_Actions action) => nearestForAction.GetValueOrDefault(action);

    public bool IsTeammate(UnitBase? unit) => unit?.Data is { } data && MyTeammates.Contains(data.UserId);

    /// <summary>Makes a button of the main window one that acts. At home there are fewer.</summary>
    public void InitBtn(string btnName, GComponent btn)
    {
        if (!buttonNames.TryGetValue(btnName, out int key))
            return;
        if (Home == null)
            Register(Make(key, btn));
        else if (key == MainButton)
            Register(new InteractionMainBtn_Home(key, btn));
        else if (key == AttackButton)
            Register(new InteractionAttackBtn_Home(key, btn));
        else
            btn.Visible = false;
    }

    /// <summary>The button that offers an action.</summary>
    public InteractionButtonBase? GetBtn(Com_Actions action)
    {
        foreach (var button in buttons)
        {
            if (button.MyActions.Contains(action))
                return button;
        }
        return null;
    }

    /// <summary>Whether the main button could do something with it.</summary>
    public bool IsForMainButton(UnitBase unit) =>
        Find(MainButton) is { } button && unit.Data!.actions.Exists(button.MyActions.Contains);

    /// <summary>Whom a button would act on; 0: nobody.</summary>
    public uint GetTargetID(int key) => Find(key)?.LockUnit?.Data?.UserObjId ?? 0;

    public void SetBtnCanInteraction(int key, bool can)
    {
        if (Find(key) is { } button)
            button.BtnCanInteraction = can;
    }

    /// <summary>A key holds a button down.</summary>
    public void PressBtn(int key) => Find(key)?.OnPressDown();

    public void ReleaseBtn(int key) => Find(key)?.OnPressUp();

    /// <summary>Does what a click on a button does, and does it again and again as long as it can.</summary>
    public void SimulateClick3Btn(int key) => Find(key)?.OnClickSimu();

    /// <summary>Nothing is done again by itself any more.</summary>
    public void BreakAutoClickState()
    {
        foreach (var button in buttons)
            button.NeedAutoClick = false;
    }

    internal InteractionButtonBase? Find(int key)
    {
        foreach (var button in buttons)
        {
            if (button.ID == key)
                return button;
        }
        return null;
    }

    InteractionButtonBase Make(int key, GComponent btn) => key switch
    {
        MainButton => new InteractionMainBtn(key, btn),
        ToolButton => new InteractionToolBtn(key, btn),
        SwitchButton => new InteractionSwitchBtn(key, btn),
        _ => IsLockModel ? new InteractionAttackBtn(key, btn) : new InteractionAttackBtnUnLock(key, btn),
    };

    /// <summary>Takes the place of the one with the same key, which no longer hears touches.</summary>
    void Register(InteractionButtonBase button)
    {
        int place = buttons.FindIndex(other => other.ID == button.ID);
        if (place < 0)
        {
            buttons.Add(button);
            return;
        }
        buttons[place].Clear();
        buttons[place] = button;
    }

    void CollectHostActions(PlayerSelf host)
    {
        hostAllActions.Clear();
        foreach (var action in host.Data!.actions)
            hostAllActions.Add(action);
        if (GameApp.Instance.GameData.Self.BagData.GetCurrentWeapon() is not { } weapon)
            return;
        foreach (int action in weapon.Actions.GetNoFilterActionList())
            hostAllActions.Add((Com_Actions)action);
    }

    void HandleStep1FilterTargetList(PlayerSelf host)
    {
        FilterTargetList.Clear();
        foreach (var unit in AllUnits)
        {
            if (unit is { Alive: true, Data: { OwnerID: 0, actions.Count: > 0 } data } && unit != host
                && data.UserObjId != DyingUnitID && IsOnOpenLand(unit))
                FilterTargetList.Add(unit);
        }
        FilterTargetList.Sort(nearerFirst);
    }

    /// <summary>At home, what lies beyond the border is nobody's yet.</summary>
    internal static bool IsOnOpenLand(UnitBase unit) => Home?.CheckIsUnlock(unit.Skin!.Position) != false;

    void HandleSummonerList()
    {
        summons.Clear();
        UnitSummonList.Clear();
        shownSummonKinds.Clear();
        ShowSummonNameList.Clear();
        foreach (var unit in AllUnits)
        {
            if (unit.Data is { IsSummon: true } data && data.UserObjId != DyingUnitID && MyTeammates.Contains(data.SummonFatherUserID))
                summons.Add(unit);
        }
        summons.Sort(nearerFirst);
        foreach (var unit in summons)
        {
            UnitSummonList.Add(unit.Data!.UserObjId);
            if (shownSummonKinds.Add(unit.Data.Prefab))
                ShowSummonNameList.Add(unit.Data.UserObjId);
        }
    }

    void CalNearestCanActionUnit()
    {
        nearestForAction.Clear();
        foreach (var unit in FilterTargetList)
        {
            foreach (var action in unit.Data!.actions)
                nearestForAction.TryAdd(action, unit);
        }
    }
}
