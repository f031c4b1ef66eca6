using System.Numerics;
using Engine.Ui;
using Tovrin;

namespace Game;

/// <summary>
/// Finds out in each frame which actions are possible with the units around the player. The action buttons choose among them. The
/// player's unit walks to the target, then the action is sent to the server.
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

    /// <summary>The names that scripts use for the buttons.</summary>
    static readonly Dictionary<string, int> buttonNames = new()
    {
        ["attack_btn"] = AttackButton,
        ["main_btn"] = MainButton,
        ["sub_btn"] = ToolButton,
        ["ui_cancel_lock_atk_btn"] = SwitchButton,
    };

    const int WeaponSlot = 1;

    readonly List<UnitBase> summons = [];

    /// <summary>The weapon or tool that the player is taking in the hand; 0 once the server has responded.</summary>
    int nextWeapon;

    public static InteractionManager Instance => GameApp.Instance.InteractionManager;

    /// <summary>
    /// The action buttons by their numbers, in the order in which scripts registered them. They choose their targets in this order.
    /// </summary>
    public Dictionary<int, InteractionButtonBase> Btns { get; } = [];

    /// <summary>The actions that the player can do now.</summary>
    public HashSet<Com_Actions> HostAllActions { get; } = [];

    /// <summary>The nearest unit for each action.</summary>
    public Dictionary<Com_Actions, UnitBase> NearestActUnitLookUp { get; } = [];

    /// <summary>The weapon or tool in the player's hand.</summary>
    public InventoryItem? currentWeapon =>
        GameApp.Instance.GameData.Self.BagData is var bags ? bags.GetInventoryItem(nextWeapon) ?? bags.GetCurrentWeapon() : null;

    /// <summary>All units that offer actions, the nearest first.</summary>
    public List<UnitBase> FilterTargetList { get; } = [];

    /// <summary>The units that scripts mark on the screen. <see cref="GetPreSelectionInfo"/> describes them.</summary>
    public List<uint> FinalPreSelectList { get; } = [];

    /// <summary>Units that need a different tool.</summary>
    public List<uint> GraySelectList { get; } = [];

    /// <summary>
    /// The user ids of players who can't attack each other, but can help each other up, including the local player. Scripts fill the list.
    /// </summary>
    public List<long> MyTeammates { get; } = [];

    /// <summary>The team's summoned creatures, the nearest first. Scripts show them.</summary>
    public List<uint> UnitSummonList { get; } = [];

    /// <summary>The nearest of each kind in <see cref="UnitSummonList"/>.</summary>
    public List<uint> ShowSummonNameList { get; } = [];

    /// <summary>The prefabs in <see cref="ShowSummonNameList"/>.</summary>
    public HashSet<string> SamePrefabSummonList { get; } = [];

    /// <summary>Units whose hatred was redirected to the player.</summary>
    public HashSet<uint> HatredLst { get; } = [];

    /// <summary>Where a dead player can be revived.</summary>
    public List<Vector3> PartralPositions { get; } = [];

    /// <summary>The range in which most buttons choose their targets.</summary>
    public float DefaultPreselectDistance { get; set; } = 5;

    /// <summary>Scripts set it while the player visits somebody else's home.</summary>
    public bool IsFriendHome { get; set; }

    /// <summary>How many targets of the main button are marked at once; 0 for the default.</summary>
    public int MainBtnInteracitonCount { get; set; } = 5;

    static PlayerSelf? Host => GameApp.Instance.UnitManager.Self;

    /// <summary>The map if the player is in a home; null elsewhere.</summary>
    static HomeWorldMap? Home => GameApp.Instance.LevelManager?.WorldMap as HomeWorldMap;

    static List<UnitBase> AllUnits => GameApp.Instance.UnitManager.UnitLst;

    /// <summary>Pauses the timers of scripts.</summary>
    public static void DisableLuaTimer() => LuaTimers.sDisable = true;

    public static void EnableLuaTimer() => LuaTimers.sDisable = false;

    /// <summary>Pauses the game. Despite the name, messages are still handled.</summary>
    public static void DisableNetMsg() => Stage.Paused = true;

    public static void EnableNetMsg() => Stage.Paused = false;

    public void Initial() => GameApp.Instance.UnitManager.UnitMade += HomeInteractiveComponent.AddTo;

    /// <summary>The order matters: each step uses the results of the steps before it.</summary>
    public void Update()
    {
        if (Host is not { Alive: true } host)
            return;
        FinalPreSelectList.Clear();
        GraySelectList.Clear();
        CollectHostActions(host);
        HandleStep1FilterTargetList(host);
        HandleSummonerList();
        CalNearestCanActionUnit();
        TryReleaseCurrentLockUnit();

        foreach (var button in Btns.Values)
        {
            if (!button.Btn.Disposed)
                button.Update();
        }
        DoPathArrived(needFind: true);
        FinalPreSelectList.AddRange(GraySelectList);
    }

    /// <summary>Called when the player leaves a level. Scripts register the buttons again in the next level.</summary>
    public void Clear()
    {
        DyingUnitID = 0;
        NearestActUnitLookUp.Clear();
        FilterTargetList.Clear();
        HostAllActions.Clear();
        foreach (var button in Btns.Values)
            button.Clear();
        Btns.Clear();
        walk.DiscardAction();
        nextWeapon = 0;

        // Other units have these ids in the next level.
        (netActType, netUnit) = (Com_Actions.Invalid, 0);
        HatredLst.Clear();
        CurrentLockObjectID = 0;
        FinalPreSelectList.Clear();
    }

    /// <summary>
    /// Puts an item on. Players can use a tool at once, because the server handles this request before any action with the tool.
    /// </summary>
    public void PutOn(InventoryItem item)
    {
        if (item.EquipSlot == WeaponSlot)
            nextWeapon = item.ItemObjId;
        DInteractionUtil.Send(new Client_Play_Action_Req { CondItemObjId = item.ItemObjId, ActionType = Com_Actions.Equip });
    }

    /// <summary>Called in each new room of a dungeon. While the player was changing rooms, the server has ignored requests.</summary>
    internal void ForgetNextWeapon() => nextWeapon = 0;

    /// <summary>The nearest unit that offers an action.</summary>
    public UnitBase? NearestActUnit(Com_Actions action) => NearestActUnitLookUp.GetValueOrDefault(action);

    public bool IsTeammate(UnitBase? unit) => unit?.Data is { } data && MyTeammates.Contains(data.UserId);

    /// <summary>Registers a button of the main window as an action button. At home, all other buttons are hidden.</summary>
    public void InitBtn(string btnName, GComponent btn)
    {
        if (CreateButton(buttonNames.GetValueOrDefault(btnName), btn) is { } button)
            Register(button);
        else if (Home != null)
            btn.Visible = false;
    }

    public InteractionButtonBase? GetBtn(Com_Actions action) => Btns.Values.FirstOrDefault(button => button.MyActions.Contains(action));

    /// <summary>Whether a unit offers an action of the main button.</summary>
    public bool IsForMainButton(UnitBase unit) =>
        Find(MainButton) is { } button && unit.Data!.actions.Exists(button.MyActions.Contains);

    /// <summary>The target of a button; 0 if there is none.</summary>
    public uint GetTargetID(int key) => Find(key)?.LockUnit?.Data?.UserObjId ?? 0;

    public void SetBtnCanInteraction(int key, bool can) => Find(key)?.BtnCanInteraction = can;

    /// <summary>Presses a button by key.</summary>
    public void PressBtn(int key) => Find(key)?.OnPressDown();

    public void ReleaseBtn(int key) => Find(key)?.OnPressUp();

    /// <summary>Clicks a button, and repeats the click as long as the action is possible.</summary>
    public void SimulateClick3Btn(int key) => Find(key)?.OnClickSimu();

    /// <summary>Stops all repeated clicks.</summary>
    public void BreakAutoClickState()
    {
        foreach (var button in Btns.Values)
            button.NeedAutoClick = false;
    }

    public void OnServer_ReverseHatreds_Rsp(Server_ReverseHatreds_Rsp message)
    {
        HatredLst.Clear();
        HatredLst.UnionWith(message.ObjIds);
    }

    public void SetServerPortalPos(IEnumerable<position32> positions)
    {
        PartralPositions.Clear();
        PartralPositions.AddRange(positions.Select(static position => new Vector3(position.X, position.Y, position.Z)));
    }

    internal InteractionButtonBase? Find(int key) => Btns.GetValueOrDefault(key);

    InteractionButtonBase? CreateButton(int key, GComponent btn) => (key, Home != null) switch
    {
        (AttackButton, true) => new InteractionAttackBtn_Home(key, btn),
        (AttackButton, false) => IsLockModel ? new InteractionAttackBtn(key, btn) : new InteractionAttackBtnUnLock(key, btn),
        (MainButton, true) => new InteractionMainBtn_Home(key, btn),
        (MainButton, false) => new InteractionMainBtn(key, btn),
        (ToolButton, false) => new InteractionToolBtn(key, btn),
        (SwitchButton, false) => new InteractionSwitchBtn(key, btn),
        _ => null,
    };

    /// <summary>Replaces the button with the same id, if there is one.</summary>
    void Register(InteractionButtonBase button)
    {
        Find(button.ID)?.Clear();
        Btns[button.ID] = button;
    }

    void CollectHostActions(PlayerSelf host)
    {
        HostAllActions.Clear();
        foreach (var action in host.Data!.actions)
            HostAllActions.Add(action);
        if (currentWeapon is { } weapon)
        {
            foreach (int action in weapon.Actions.GetNoFilterActionList())
                HostAllActions.Add((Com_Actions)action);
        }
        foreach (var button in Btns.Values)
            button.HandleBtnActions(HostAllActions);
    }

    /// <summary>Collects all units that offer actions, the nearest first.</summary>
    void HandleStep1FilterTargetList(PlayerSelf host)
    {
        FilterTargetList.Clear();
        foreach (var unit in AllUnits)
        {
            if (unit is { Alive: true, Data: { OwnerID: 0, actions.Count: > 0 } data } && unit != host
                && data.UserObjId != DyingUnitID && data.UserObjId != TakenUnit && IsOnOpenLand(unit))
                FilterTargetList.Add(unit);
        }
        FilterTargetList.Sort(nearerFirst);
    }

    /// <summary>At home, only units on unlocked land can be used.</summary>
    internal static bool IsOnOpenLand(UnitBase unit) => Home?.CheckIsUnlock(unit.Skin!.Position) != false;

    /// <summary>Collects the team's summoned creatures, the nearest first.</summary>
    void HandleSummonerList()
    {
        summons.Clear();
        UnitSummonList.Clear();
        SamePrefabSummonList.Clear();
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
            if (SamePrefabSummonList.Add(unit.Data.Prefab))
                ShowSummonNameList.Add(unit.Data.UserObjId);
        }
    }

    /// <summary>Finds the nearest unit for each action.</summary>
    void CalNearestCanActionUnit()
    {
        NearestActUnitLookUp.Clear();
        foreach (var unit in FilterTargetList)
        {
            foreach (var action in unit.Data!.actions)
                NearestActUnitLookUp.TryAdd(action, unit);
        }
    }
}
