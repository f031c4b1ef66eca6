using System.Numerics;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// Most actions need the player to be close. The player's unit walks to the target, and the action waits until it arrives. Another
/// action replaces the waiting action.
/// </summary>
public sealed partial class InteractionManager
{
    /// <summary>The id of the text "That's too far away to build."</summary>
    const int TooFarToBuild = 130;

    /// <summary>The id of the text "You can't get there."</summary>
    const int OutOfReach = 85006;

    const float MaxSquaredBuildDistance = 10;

    /// <summary>The tab of buildings that produce items.</summary>
    internal const int ProductionTab = 1;

    /// <summary>The id of the text "Not now, there's a fight going on!"</summary>
    internal const int NoTalkInFight = 5242006;

    /// <summary>The id of the text "That land isn't mine yet. I can unlock it from its edge."</summary>
    const int LockedLand = 5242007;

    /// <summary>The id of the text "That isn't mine. Only the owner can use it."</summary>
    const int NotMine = 5242008;

    /// <summary>The actions that need a tool, and the texts about it, such as "That takes an axe in your hand."</summary>
    static readonly (Com_Actions Action, int Text)[] toolHints =
        [(Com_Actions.Chop, 131), (Com_Actions.Mine, 132), (Com_Actions.Dig, 133)];

    NetActionCmdInfo bufferedActInfo;
    bool isBufferFull;
    HashSet<string>? notClickable;

    /// <summary>The player's current action and its target, as the server last reported.</summary>
    Com_Actions netActType;
    uint netUnit;

    /// <summary>The player walks to where they click on the ground.</summary>
    public bool ClickScenePathfinding { get; set; }

    /// <summary>
    /// The target's position when the walk began. If the target has moved since, the player isn't told that it is out of reach.
    /// </summary>
    Vector3 targetPosition;

    /// <summary>A walk has ended, even if the player didn't arrive.</summary>
    public bool IsPathfindingFinished { get; set; }

    /// <summary>No action of the player is running on the server.</summary>
    internal bool IsServerIdle => netActType == Com_Actions.Invalid || netUnit == 0;

    public void OnServer_Action_State(Server_Action_State message) =>
        (netActType, netUnit) = ((Com_Actions)message.Actiontype, (uint)message.Targetid);

    /// <summary>Walks to a unit and does the action there.</summary>
    /// <param name="arrivRd">The distance from which the action is possible.</param>
    public void TargetPathfinding(NetActionCmdInfo command, float arrivRd)
    {
        if (Host is not { Alive: true } host)
            return;
        host.LetGoOfStick();
        command = command with { ArrivedDistance = arrivRd };

        // Repeated clicks must not restart the walk.
        if (command.TargetUnit == 0 || !CheckServerCurrentAction(command)
            || host.State.CurState is HeroStatePathfinding && command == bufferedActInfo)
            return;
        IsPathfindingFinished = false;
        if (GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is not { Alive: true } target || host.IsLocked())
            return;
        var position = targetPosition = target.Skin.Position;
        bool sits = command.Action == Com_Actions.Sitdown;
        if (sits && target.Component?.GetComponent<HomeInteractiveComponent>() is { } seats
            && seats.GetFreeSitPos(out int seat, out var beforeSeat))
            (command, position) = (command with { SitIndex = seat }, position + beforeSeat);
        else if (sits && host.Owner == target)
            return;
        else
            sits = false;
        Buffer(command);
        if (sits || command.BtnID == MainButton && StructureOf(target) is { Perfrom: HeroStatePathfinding.FromFixedPosition })
        {
            host.OnPathFinding(target.Data.Prefab, position);
        }
        else if (target.SqrLengthWithHost >= arrivRd * arrivRd)
        {
            host.State.OnHeroPathfinding(new HeroPathfindingInfo(position, arrivRd, target));
        }
        else
        {
            IsPathfindingFinished = true;
            DoPathArrived(needFind: false);
        }
    }

    /// <summary>Does the most likely action with a unit.</summary>
    public void BtnClickPathFinding(uint objId)
    {
        if (Host is not { Alive: true } host || GameApp.Instance.UnitManager.GetUnitByObjId(objId) is not { Alive: true } unit)
            return;
        if (LikelyAction(unit) is not { } action)
            return;
        var button = GetBtn(action);
        var command = new NetActionCmdInfo(
            TargetUnit: objId, Action: action, BtnState: BtnState.Click, BtnID: button?.ID ?? AttackButton,
            PathFindOverCall: button == null ? null : button.PathFindOverCall);
        TargetPathfinding(command, ActionRange(host, unit, action));
    }

    /// <summary>Called when the player clicks on the ground.</summary>
    public void ClickScene(Vector3 position)
    {
        if (Host is not { Alive: true } host)
            return;
        var units = GameApp.Instance.UnitManager;
        var unit = units.getTouchedObjectByPosition(position);

        // Other players must not block the doors and letterboxes behind them.
        bool isOtherPlayer = unit is { IsPlayer: true } && !HasButtonAction(unit);
        if (isOtherPlayer && units.FindTouched(position, other => !other.IsPlayer && HasButtonAction(other), onlyDrawn: true) is { } behind)
            (unit, isOtherPlayer) = (behind, false);
        if (unit is not { Alive: true })
        {
            GoTo(host, new HeroPathfindingInfo(position));
            if (units.IsHiddenByDarkness(position))
                host.ShowTalk_ntf(PlayerSelf.TooDark);
        }
        else if (!unit.Data.CanClick || CheckCanNotClick(unit.Data.Prefab))
            return;
        else if (!IsOnOpenLand(unit))
            host.ShowTalk_ntf(LockedLand);
        else if (host.InFightState() && unit.Data.CanAction(Com_Actions.Npcaction) && host.Data.CanAction(Com_Actions.Npcaction))
            host.ShowTalk_ntf(NoTalkInFight);
        else if (isOtherPlayer && !host.InFightState())
            GameEvents.LevelMsg_ClickOnPlayer.Raise(unit);
        else if (!unit.Data.actions.Exists(hostAllActions.Contains))
        {
            GoTo(host, new HeroPathfindingInfo(unit.Skin.Position, ActionRange(host, unit, Com_Actions.Invalid), unit));
            int text = host.Data!.IsVisitor != 0 ? NotMine : Array.Find(toolHints, tool => unit.Data.CanAction(tool.Action)).Text;
            if (text > 0)
                host.ShowTalk_ntf(text);
        }
        else if (!IsLockModel && Home == null)
            UnlockClickUnit(unit);
        else if (unit.Data.UserObjId == CurrentLockObjectID)
            Unlock();
        else
            BtnClickPathFinding(unit.Data.UserObjId);
    }

    /// <summary>Walks somewhere without an action.</summary>
    void GoTo(PlayerSelf host, HeroPathfindingInfo walk)
    {
        // PathFindingInvalid is true for valid positions.
        if (!ClickScenePathfinding || host.Data!.Prop[ValueType.PropHide] == 1
            || GameApp.Instance.LevelManager?.WorldMap is not { } map || !map.PathFindingInvalid(walk.EndPos))
            return;
        ClearBufferInfo();
        host.State.OnHeroPathfinding(walk);
    }

    /// <summary>Some units ignore clicks, but not at home, where players have placed them.</summary>
    public bool CheckCanNotClick(string prefab)
    {
        if (Home != null)
            return false;
        notClickable ??= [.. DBManager.Getinstance().GetResgamesettingList().GetValue("CannotClickPrefab")
            .Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)];
        return notClickable.Contains(prefab);
    }

    /// <summary>
    /// Handles a click on a unit while <see cref="IsLockModel"/> is false. Other actions come before attacks, and attacks are repeated.
    /// </summary>
    public void UnlockClickUnit(UnitBase unit)
    {
        var attack = Find(AttackButton);
        Com_Actions byAttack = LastActionOf(attack, unit), byTool = LastActionOf(Find(ToolButton), unit);
        if (LastActionOf(Find(MainButton), unit) != Com_Actions.Invalid || byTool != Com_Actions.Invalid && byAttack == Com_Actions.Invalid)
        {
            BtnClickPathFinding(unit.Data!.UserObjId);
            return;
        }
        if (byAttack == Com_Actions.Invalid)
            return;
        CurrentLockObjectID = unit.Data!.UserObjId;
        attack!.NeedAutoClick = true;
        var command = new NetActionCmdInfo(
            TargetUnit: CurrentLockObjectID, Action: byAttack, BtnState: BtnState.Click, BtnID: attack.ID,
            PathFindOverCall: attack.PathFindOverCall);
        TargetPathfinding(command, attack.GetInterationDistance(unit, byAttack));
    }

    /// <summary>Walks to a position and builds there.</summary>
    /// <param name="dis">The distance from the building, unless the tables define one.</param>
    public void BuildPathfinding(NetActionCmdInfo command, float dis)
    {
        if (!CheckServerCurrentAction(command))
            return;
        Buffer(command);
        if (command.BuildInfo.RecipeName is { Length: > 0 } recipe
            && DBManager.Getinstance().GetResprefabradiusList().GetEntity(recipe) is { } row)
            dis = row.ColliderRadious;
        WalkBeside(command.BuildInfo.BuildPos, dis);
    }

    /// <summary>Uses an item from the bag.</summary>
    public void BagPathfinding(NetActionCmdInfo command)
    {
        if (Host is not { Alive: true } host || !CheckServerCurrentAction(command))
            return;
        var target = GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit);
        if (!ResactionbuttonExtension.FromCatch((int)command.Action).IsSelfAction())
        {
            if (target is { Alive: true })
                TargetPathfinding(command, ActionRange(host, target, command.Action));
        }
        else if (command.Action == Com_Actions.Drop)
        {
            Buffer(command);
            host.State.OnHeroPathfinding(new HeroPathfindingInfo(command.DropPos));
        }
        else
        {
            if (target is { Alive: true })
                host.Face2TargetPos(target.Skin.Position);
            DInteractionUtil.SendNetMsg(command);
        }
    }

    /// <summary>For scripts: walks to a position, and calls back if the player has arrived.</summary>
    public void PathFindPositionAndCallBack(Vector3 target, float radius, Action? callback) => BuildPathfinding(
        new NetActionCmdInfo(BuildInfo: new BuildCmdInfo(target), PathFindOverCall: _ => callback?.Invoke()), radius);

    /// <summary>For scripts: walks to a position, and calls back at the end of the walk, even if the player has not arrived.</summary>
    public void FindPositionAndCallBack(Vector3 target, float radius, Action? callback)
    {
        Buffer(new NetActionCmdInfo(PathFindOverCall: _ => callback?.Invoke()));
        WalkBeside(target, radius);
    }

    /// <summary>Does the action that waited for the end of a walk.</summary>
    /// <param name="needFind">The player has walked, and must stop.</param>
    public void DoPathArrived(bool needFind)
    {
        if (!IsPathfindingFinished)
            return;
        IsPathfindingFinished = false;
        if (!isBufferFull || Host is not { Alive: true } host)
            return;
        if (needFind)
            host.State.OnIdleWithNoTag();
        var command = bufferedActInfo;
        bool can = command.TargetUnit != 0 ? CanReach(host, command) : CanBuild(host, command.BuildInfo.BuildPos);
        if (can && HasNothingToCollect(host, command))
            return;
        ClearBufferInfo();
        if (can)
            DInteractionUtil.SendNetMsg(command);
        else if (GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is { Alive: true } target && target.Skin.Position == targetPosition)
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(OutOfReach));
    }

    /// <summary>False if the server is already doing exactly this action.</summary>
    public bool CheckServerCurrentAction(NetActionCmdInfo command) =>
        command.ActionType != InteractionType.Normal || command.TargetUnit != netUnit
        || netActType == Com_Actions.Invalid || netActType != command.Action;

    /// <summary>Discards the action that waits for the end of the walk.</summary>
    public void ClearBufferInfo() => (bufferedActInfo, isBufferFull) = (default, false);

    /// <summary>Ends the current walk, unless the player moves with the stick.</summary>
    public void StopPathLogic()
    {
        if (Host?.State is { CurState: HeroStatePathfinding } state)
            state.OnIdleWithNoTag();
    }

    /// <summary>For scripts; the same as <see cref="BreakAutoClickState"/>.</summary>
    public void StopContinueInteraciont() => BreakAutoClickState();

    /// <summary>The distance from which an action with a unit is possible.</summary>
    internal static float ActionRange(UnitBase host, UnitBase unit, Com_Actions action) =>
        host.Data!.PhysicsRange + unit.Data!.PhysicsRange + ResactionbuttonExtension.FromCatch((int)action).Range;

    internal static Reshomestructure_global? StructureOf(UnitBase unit) =>
        DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(unit.Data!.Prefab);

    bool HasButtonAction(UnitBase unit) => buttons.Exists(button => LastActionOf(button, unit) != Com_Actions.Invalid);

    static Com_Actions LastActionOf(InteractionButtonBase? button, UnitBase unit) =>
        button == null ? Com_Actions.Invalid : unit.Data!.actions.FindLast(button.MyActions.Contains);

    static bool CanReach(PlayerSelf host, NetActionCmdInfo command)
    {
        if (GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is not { Alive: true } target)
            return false;
        if (StructureOf(target) is { Orientation: HeroStatePathfinding.TowardCamera })
        {
            host.Skin!.FaceDirection = ActorFaceEnum.FACING_DOWN;
            return true;
        }
        host.Face2TargetPos(target.Skin.Position);
        var offset = target.Skin.Position - host.Skin!.Position;
        return command.Action == Com_Actions.Attack || command.ArrivedDistance == 0
            || new Vector2(offset.X, offset.Z).Length() <= command.ArrivedDistance;
    }

    /// <summary>Whether the owner wants to collect from a building that has produced nothing yet. The action keeps waiting then.</summary>
    static bool HasNothingToCollect(PlayerSelf host, NetActionCmdInfo command) =>
        command.BtnID == MainButton && host.Data!.IsVisitor != 1
        && GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is { Alive: true } target
        && StructureOf(target) is { Tab: ProductionTab } && target.Data.Prop[ValueType.PropResNum] == 0;

    static bool CanBuild(PlayerSelf host, Vector3 position)
    {
        if (position == Vector3.Zero)
            return true; // The command builds nothing.
        host.Face2TargetPos(position);
        if (Vector3.DistanceSquared(host.Skin!.Position, position) < MaxSquaredBuildDistance)
            return true;
        host.ShowTalk_ntf(TooFarToBuild);
        return false;
    }

    void Buffer(NetActionCmdInfo command) => (bufferedActInfo, isBufferFull) = (command, true);

    /// <summary>Walks towards a position, and stops at this distance from it.</summary>
    void WalkBeside(Vector3 position, float distance)
    {
        if (Host is not { Alive: true } host)
            return;
        var offset = (host.Skin.Position - position) with { Y = 0 };
        host.State.OnHeroPathfinding(new HeroPathfindingInfo(position + offset.Normalized() * distance));
    }

    /// <summary>The first possible action that a click triggers. Also locks the unit if it can be attacked.</summary>
    Com_Actions? LikelyAction(UnitBase unit)
    {
        // A click doesn't attack this creature.
        const string Peaceful = "bolliva";
        foreach (var action in unit.Data!.actions)
        {
            if (!hostAllActions.Contains(action))
                continue;
            bool attacks = Find(AttackButton) is { } attack && attack.MyActions.Contains(action);
            if (attacks)
                Lock(unit);
            if (DBManager.Getinstance().GetResgamesettingList().CheckClickBlackLst(unit.Data.Prefab, (int)action))
                continue;
            var row = ResactionbuttonExtension.FromCatch((int)action);
            if (attacks && !IsLockModel && Home == null && unit.Data.Prefab != Peaceful || row.IsClickAction() || row.IsMainBtnAction())
                return action;
        }
        return null;
    }
}
