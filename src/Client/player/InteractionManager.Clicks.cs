using System.Numerics;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>Clicks in the world: the player's unit walks there, or does the most likely action with the unit at that position.</summary>
public sealed partial class InteractionManager
{
    // Texts
    public const int NotInFight = 5242006; // "Not now, there's a fight going on!"
    const int LockedLand = 5242007; // "That land isn't mine yet. I can unlock it from its edge."
    const int NotMine = 5242008; // "That isn't mine. Only the owner can use it."
    const int NothingYet = 5242010; // "There's nothing to collect yet."
    const int DoorLocked = 5242012; // "The door is locked." Players can't enter the houses of the valley.
    const int PeacefulAnimal = 5242013; // "It's peaceful. Click it again or press F to hunt it."

    /// <summary>The actions that need a tool, and the texts about it, such as "You need an axe in your hand for that."</summary>
    static readonly (Com_Actions Action, int Text)[] toolHints =
        [(Com_Actions.Chop, 131), (Com_Actions.Mine, 132), (Com_Actions.Dig, 133)];

    /// <summary>The id of the unit that the player has clicked last; 0 after a click on the ground.</summary>
    uint lastClicked;

    /// <summary>The player walks to where they click on the ground.</summary>
    public bool ClickScenePathfinding { get; set; }

    /// <summary>Does the most likely action with a unit. Attacks are repeated.</summary>
    public void BtnClickPathFinding(uint objId)
    {
        if (Host is not { Alive: true } host || GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Alive: true } unit
            || LikelyAction(unit) is not { } action)
            return;
        var button = GetBtn(action);
        if (button is InteractionAttackBtn)
            button.NeedAutoClick = true;
        var command = new NetActionCmdInfo(
            TargetUnit: objId, Action: action, BtnState: BtnState.Click, BtnID: button?.ID ?? AttackButton,
            PathFindOverCall: button == null ? null : button.PathFindOverCall);
        TargetPathfinding(command, ActionRange(host, unit, action));
    }

    /// <summary>Called when the player clicks in the world, on whatever they see there now.</summary>
    public void ClickScene(Vector3 position)
    {
        var units = GameApp.Instance.UnitManager;
        var seen = units.GetSeen(position);

        // In a fight or at an exit, nobody wants the menu of a friend who is in the way, but the enemy or the exit behind them.
        if (seen != null && HasOnlyMenu(seen)
            && (IsFightNear() || GameApp.Instance.LevelManager?.WorldMap?.IsAtExit(seen.Skin!.Position) == true))
            seen = units.GetSeen(position, static unit => unit.Data!.CanAction(Com_Actions.Attack));
        if (seen is { Data: { } data })
            ClickUnit(data.UserObjId);
        else
        {
            lastClicked = 0;
            Host?.DoWhenFree(() => GoTo(new HeroPathfindingInfo(position)));
        }
    }

    /// <summary>Called when the player clicks on a unit or on the sign above it.</summary>
    public void ClickUnit(uint objId) => Host?.DoWhenFree(() =>
    {
        if (Host is { Alive: true } host && GameApp.Instance.UnitManager.GetUnitByObjId(objId) is { } unit)
            Click(host, unit);
    });

    /// <summary>Whether the unit is another player, with whom no action is possible now.</summary>
    bool HasOnlyMenu(UnitBase unit) => unit.IsPlayer && !Btns.Values.Any(button => button.HasAction(unit, out _));

    /// <summary>The player is in a fight, or somebody has hurt a creature beside them.</summary>
    bool IsFightNear() => Host?.InFightState() == true || FilterTargetList.Exists(unit =>
        unit.SqrLengthWithHost < DefaultPreselectDistance * DefaultPreselectDistance && unit.Data!.CanAction(Com_Actions.Attack)
        && unit.Data.Prop[ValueType.PropHealthCurrent] < unit.Data.Prop[ValueType.PropHealthMax]);

    void Click(PlayerSelf host, UnitBase unit)
    {
        if (!unit.Alive || !unit.Data.CanClick || CheckCanNotClick(unit.Data.Prefab))
            return;
        bool isAgain = lastClicked == unit.Data.UserObjId;
        lastClicked = unit.Data.UserObjId;
        if (HasOnlyMenu(unit) && !IsFightNear())
            GameEvents.LevelMsg_ClickOnPlayer.Raise(unit);
        else if (!IsOnOpenLand(unit))
            host.ShowTalk_ntf(host.Data!.IsVisitor != 0 ? NotMine : LockedLand);
        else if (!isAgain && unit.IsSameCamp(host) && unit.Data.CanAction(Com_Actions.Attack) && !IsForMainButton(unit) && CanBeLit(host, unit))
        {
            // Peaceful animals run in front of what the player wants to click, so the first click only selects them.
            CurrentLockObjectID = unit.Data.UserObjId;
            host.ShowTalk_ntf(PeacefulAnimal);
            OnlyGoTo(host, unit, reason: 0);
        }
        else if (WhyNot(host, unit) is { } reason && (reason is PlayerSelf.TooDark or NotInFight || !TakeToolFor(host, unit)))
            OnlyGoTo(host, unit, reason);
        else if (!IsLockModel && Home == null)
            UnlockClickUnit(unit);
        else
            BtnClickPathFinding(unit.Data.UserObjId);
    }

    /// <summary>Why the player can't use a unit now: the id of a text, or 0 if there is nothing to explain. Null if they can.</summary>
    int? WhyNot(PlayerSelf host, UnitBase unit) =>
        !CanBeLit(host, unit) ? PlayerSelf.TooDark
        : host.InFightState() && unit.Data!.CanAction(Com_Actions.Npcaction) && host.Data!.CanAction(Com_Actions.Npcaction) ? NotInFight
        : unit.Data!.actions.Exists(HostAllActions.Contains) ? null
        : host.Data!.IsVisitor != 0 ? NotMine
        : HasNothingYet(unit) && !FarmPlots.Edges.ContainsKey(unit.Data.Prefab) ? NothingYet
        : unit.Data.Prefab == "hut-lit" ? DoorLocked
        : Array.Find(toolHints, tool => unit.Data.CanAction(tool.Action)).Text;

    /// <summary>
    /// Takes a tool out of the bag to gather with it. Never a hammer, which takes apart what players have built. In a fight, the weapon stays in
    /// the hand, and at night a torch: nobody can work in the dark.
    /// </summary>
    bool TakeToolFor(PlayerSelf host, UnitBase unit)
    {
        if (host.InFightState() || InteractionHelper.IsDark && host.Data!.Prop.LightRange > 0
            || GameApp.Instance.GameData.Self.BagData.GetItemList().Find(IsToolFor) is not { } tool)
            return false;
        PutOn(tool);
        CollectHostActions(host);
        return true;

        bool IsToolFor(InventoryItem item) => item.EquipSlot == WeaponSlot
            && Array.Exists(toolHints, hint => unit.Data!.CanAction(hint.Action) && item.Actions.CanAction((int)hint.Action));
    }

    /// <summary>Walks to a unit that can't be used now, and explains it there, unless that has changed on the way.</summary>
    /// <param name="reason">The id of a text; 0 if there is nothing to explain.</param>
    void OnlyGoTo(PlayerSelf host, UnitBase unit, int reason) => GoTo(
        new HeroPathfindingInfo(unit.Skin!.Position, ActionRange(host, unit, Com_Actions.Invalid), unit),
        reason == 0 ? null : new NetActionCmdInfo(PathFindOverCall: _ =>
        {
            if (unit.Alive && WhyNot(host, unit) == reason)
                host.ShowTalk_ntf(reason);
        }));

    void GoTo(HeroPathfindingInfo path, NetActionCmdInfo? action = null)
    {
        if (!ClickScenePathfinding || Host is not { Alive: true } host || host.Data.Prop[ValueType.PropHide] == 1
            || GameApp.Instance.LevelManager?.WorldMap is not { } map)
            return;
        if (map.PathFindingInvalid(path.EndPos)) // Despite the name, true for valid positions.
            StartWalk(host, path, action);
        else
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(ActionWalk.OutOfReach));
    }

    /// <summary>Some units ignore clicks, but not at home, where players have placed them.</summary>
    public bool CheckCanNotClick(string prefab) => Home == null && DBManager.Getinstance().GetResgamesettingList()
        .GetValue("CannotClickPrefab").Split(',', StringSplitOptions.TrimEntries).Contains(prefab);

    /// <summary>
    /// Handles a click on a unit while <see cref="IsLockModel"/> is false. Other actions come before attacks, and attacks are repeated.
    /// </summary>
    public void UnlockClickUnit(UnitBase unit)
    {
        var attack = Find(AttackButton);
        var byAttack = attack == null ? Com_Actions.Invalid : unit.Data!.actions.FindLast(attack.MyActions.Contains);
        if (IsForMainButton(unit) || byAttack == Com_Actions.Invalid)
            BtnClickPathFinding(unit.Data!.UserObjId);
        else
        {
            CurrentLockObjectID = unit.Data!.UserObjId;
            attack!.NeedAutoClick = true;
            attack.Do(byAttack, unit);
        }
    }

    /// <summary>
    /// Whether the unit stands in the light, or the player brings a light along, such as a torch that they have only just taken in the hand.
    /// </summary>
    bool CanBeLit(PlayerSelf host, UnitBase unit) =>
        host.Data!.Prop.LightRange > 0 || nextWeapon != 0 || InteractionHelper.CheckInLightArea(unit);

    /// <summary>The first possible action that a click triggers. Also locks the unit if it can be attacked.</summary>
    Com_Actions? LikelyAction(UnitBase unit)
    {
        // A click doesn't attack this creature.
        const string Peaceful = "bolliva";
        foreach (var action in unit.Data!.actions)
        {
            if (!HostAllActions.Contains(action))
                continue;
            bool attacks = Find(AttackButton) is { } attack && attack.MyActions.Contains(action);
            if (attacks)
                CurrentLockObjectID = unit.Data.UserObjId;
            if (DBManager.Getinstance().GetResgamesettingList().CheckClickBlackLst(unit.Data.Prefab, (int)action))
                continue;
            var row = ResactionbuttonExtension.FromCatch((int)action);
            if (attacks && !IsLockModel && Home == null && unit.Data.Prefab != Peaceful || row.IsClickAction() || row.IsMainBtnAction())
                return action;
        }
        return null;
    }
}
