using System.Numerics;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>
/// Most things can only be done from near. The player's unit walks there, and what it is to do waits until it arrives; whatever
/// the player wants next takes its place.
/// </summary>
public sealed partial class InteractionManager
{
    /// <summary>"That is too far away."</summary>
    const int TooFarToBuild = 130;
    const int OutOfReach = 85006;

    /// <summary>Squared, in world units.</summary>
    const float FarthestBuilding = 10;

    /// <summary>The tab of structures from which things are fetched.</summary>
    internal const int Produces = 1;

    /// <summary>"Not in a fight!"</summary>
    internal const int NoTalkInFight = 5242006;

    /// <summary>"That land isn't mine yet."</summary>
    const int NotMyLand = 5242007;

    /// <summary>"That takes an axe in your hand.", and so on.</summary>
    static readonly (Com_Actions Action, int Text)[] tools =
        [(Com_Actions.Chop, 131), (Com_Actions.Mine, 132), (Com_Actions.Dig, 133)];

    NetActionCmdInfo bufferedActInfo;
    bool isBufferFull;
    HashSet<string>? notClickable;

    /// <summary>What the player does now, as the server last said, and to whom.</summary>
    Com_Actions netActType;
    uint netUnit;

    /// <summary>A click on the ground walks there.</summary>
    public bool ClickScenePathfinding { get; set; }

    /// <summary>Where the unit stood to which the player walks: it may go away meanwhile.</summary>
    Vector3 wanted;

    /// <summary>The latest walk has ended, wherever.</summary>
    public bool IsPathfindingFinished { get; set; }

    /// <summary>The server has nothing to do for the player just now.</summary>
    internal bool IsServerIdle => netActType == Com_Actions.Invalid || netUnit == 0;

    public void OnServer_Action_State(Server_Action_State message) =>
        (netActType, netUnit) = ((Com_Actions)message.Actiontype, (uint)message.Targetid);

    /// <summary>Walks to a unit and does something there.</summary>
    /// <param name="arrivRd">From how near it can be done.</param>
    public void TargetPathfinding(NetActionCmdInfo command, float arrivRd)
    {
        if (Host is not { Alive: true } host)
            return;
        host.LetGoOfStick();
        command = command with { ArrivedDistance = arrivRd };

        // Who presses again and again is on his way all the same.
        if (command.TargetUnit == 0 || !CheckServerCurrentAction(command)
            || host.State.CurState is HeroStatePathfinding && command == bufferedActInfo)
            return;
        IsPathfindingFinished = false;
        if (GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is not { Alive: true } target || host.IsLocked())
            return;
        var place = wanted = target.Skin.Position;
        bool sits = command.Action == Com_Actions.Sitdown;
        if (sits && target.Component?.GetComponent<HomeInteractiveComponent>() is { } seats
            && seats.GetFreeSitPos(out int seat, out var beforeSeat))
            (command, place) = (command with { SitIndex = seat }, place + beforeSeat);
        else if (sits && host.Owner == target)
            return;
        else
            sits = false;
        Buffer(command);
        if (sits || command.BtnID == MainButton && StructureOf(target) is { Perfrom: HeroStatePathfinding.FromItsPlace })
        {
            host.OnPathFinding(target.Data.Prefab, place);
        }
        else if (target.SqrLengthWithHost >= arrivRd * arrivRd)
        {
            host.State.OnHeroPathfinding(new HeroPathfindingInfo(place, arrivRd, target));
        }
        else
        {
            IsPathfindingFinished = true;
            DoPathArrived(needFind: false);
        }
    }

    /// <summary>Does with a unit what is most likely meant.</summary>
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
        TargetPathfinding(command, ReachOf(host, unit, action));
    }

    /// <summary>The player has tapped the world there.</summary>
    public void ClickScene(Vector3 place)
    {
        if (Host is not { Alive: true } host)
            return;
        var units = GameApp.Instance.UnitManager;
        var unit = units.getTouchedObjectByPosition(place);

        // Friends stand before doors and letterboxes, and don't mean to keep others from them.
        bool isCompany = unit is { IsPlayer: true } && !IsForButtons(unit);
        if (isCompany && units.FindTouched(place, other => !other.IsPlayer && IsForButtons(other), isDrawn: true) is { } behind)
            (unit, isCompany) = (behind, false);
        if (unit is not { Alive: true })
            GoTo(host, new HeroPathfindingInfo(place));
        else if (!unit.Data.CanClick || CheckCanNotClick(unit.Data.Prefab))
            return;
        else if (!IsOnOpenLand(unit))
            host.ShowTalk_ntf(NotMyLand);
        else if (host.InFightState() && unit.Data.CanAction(Com_Actions.Npcaction) && host.Data.CanAction(Com_Actions.Npcaction))
            host.ShowTalk_ntf(NoTalkInFight);
        else if (isCompany && !host.InFightState())
            GameEvents.LevelMsg_ClickOnPlayer.Raise(unit);
        else if (!unit.Data.actions.Exists(hostAllActions.Contains))
        {
            GoTo(host, new HeroPathfindingInfo(unit.Skin.Position, ReachOf(host, unit, Com_Actions.Invalid), unit));
            if (Array.Find(tools, tool => unit.Data.CanAction(tool.Action)) is { Text: > 0 and var text })
                host.ShowTalk_ntf(text);
        }
        else if (!IsLockModel && Home == null)
            UnlockClickUnit(unit);
        else if (unit.Data.UserObjId == CurrentLockObjectID)
            Unlock();
        else
            BtnClickPathFinding(unit.Data.UserObjId);
    }

    /// <summary>Where nothing can be done one may still want to be.</summary>
    void GoTo(PlayerSelf host, HeroPathfindingInfo way)
    {
        if (!ClickScenePathfinding || host.Data!.Prop[ValueType.PropHide] == 1
            || GameApp.Instance.LevelManager?.WorldMap is not { } map || !map.PathFindingInvalid(way.EndPos))
            return;
        ClearBufferInfo();
        host.State.OnHeroPathfinding(way);
    }

    /// <summary>Taps on some things are meant for what is behind them, but not on those that players have set up at home.</summary>
    public bool CheckCanNotClick(string prefab)
    {
        if (Home != null)
            return false;
        notClickable ??= [.. DBManager.Getinstance().GetResgamesettingList().GetValue("CannotClickPrefab")
            .Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries)];
        return notClickable.Contains(prefab);
    }

    /// <summary>A tap on a unit as long as none is locked: work comes before fights, and a fight goes on by itself.</summary>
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

    /// <summary>Walks beside a place and builds there.</summary>
    /// <param name="dis">How far from its middle one stands, unless its recipe says so.</param>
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

    /// <summary>Does something with a thing from the bag.</summary>
    public void BagPathfinding(NetActionCmdInfo command)
    {
        if (Host is not { Alive: true } host || !CheckServerCurrentAction(command))
            return;
        var target = GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit);
        if (!ResactionbuttonExtension.FromCatch((int)command.Action).IsSelfAction())
        {
            if (target is { Alive: true })
                TargetPathfinding(command, ReachOf(host, target, command.Action));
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

    /// <summary>For scripts: walks to a place and calls back when the unit stands near it.</summary>
    public void PathFindPositionAndCallBack(Vector3 target, float radius, Action? callback) => BuildPathfinding(
        new NetActionCmdInfo(BuildInfo: new BuildCmdInfo(target), PathFindOverCall: _ => callback?.Invoke()), radius);

    /// <summary>For scripts: the same, but it calls back wherever the walk ends.</summary>
    public void FindPositionAndCallBack(Vector3 target, float radius, Action? callback)
    {
        Buffer(new NetActionCmdInfo(PathFindOverCall: _ => callback?.Invoke()));
        WalkBeside(target, radius);
    }

    /// <summary>Does what waited for the end of a walk.</summary>
    /// <param name="needFind">The unit has walked, and stands now.</param>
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
        if (can && IsBare(host, command))
            return;
        ClearBufferInfo();
        if (can)
            DInteractionUtil.SendNetMsg(command);
        else if (GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is { Alive: true } target && target.Skin.Position == wanted)
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(OutOfReach));
    }

    /// <summary>False when the server already does exactly that.</summary>
    public bool CheckServerCurrentAction(NetActionCmdInfo command) =>
        command.ActionType != InteractionType.Normal || command.TargetUnit != netUnit
        || netActType == Com_Actions.Invalid || netActType != command.Action;

    /// <summary>Nothing waits for the end of the walk any more.</summary>
    public void ClearBufferInfo() => (bufferedActInfo, isBufferFull) = (default, false);

    /// <summary>Ends a walk that leads somewhere.</summary>
    public void StopPathLogic()
    {
        if (Host?.State is { CurState: HeroStatePathfinding } state)
            state.OnIdleWithNoTag();
    }

    /// <summary>For scripts.</summary>
    public void StopContinueInteraciont() => BreakAutoClickState();

    /// <summary>From how far away something can be done with a unit.</summary>
    internal static float ReachOf(UnitBase host, UnitBase unit, Com_Actions action) =>
        host.Data!.PhysicsRange + unit.Data!.PhysicsRange + ResactionbuttonExtension.FromCatch((int)action).Range;

    internal static Reshomestructure_global? StructureOf(UnitBase unit) =>
        DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(unit.Data!.Prefab);

    bool IsForButtons(UnitBase unit) => buttons.Exists(button => LastActionOf(button, unit) != Com_Actions.Invalid);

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
        var way = target.Skin.Position - host.Skin!.Position;
        return command.Action == Com_Actions.Attack || command.ArrivedDistance == 0
            || new Vector2(way.X, way.Z).Length() <= command.ArrivedDistance;
    }

    /// <summary>The owner wants something from a building that has nothing yet. It stays wanted.</summary>
    static bool IsBare(PlayerSelf host, NetActionCmdInfo command) =>
        command.BtnID == MainButton && host.Data!.IsVisitor != 1
        && GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is { Alive: true } target
        && StructureOf(target) is { Tab: Produces } && target.Data.Prop[ValueType.PropResNum] == 0;

    static bool CanBuild(PlayerSelf host, Vector3 place)
    {
        if (place == Vector3.Zero)
            return true;
        host.Face2TargetPos(place);
        if (Vector3.DistanceSquared(host.Skin!.Position, place) < FarthestBuilding)
            return true;
        host.ShowTalk_ntf(TooFarToBuild);
        return false;
    }

    void Buffer(NetActionCmdInfo command) => (bufferedActInfo, isBufferFull) = (command, true);

    /// <summary>On the side from which the player comes.</summary>
    void WalkBeside(Vector3 place, float distance)
    {
        if (Host is not { Alive: true } host)
            return;
        var way = (host.Skin.Position - place) with { Y = 0 };
        host.State.OnHeroPathfinding(new HeroPathfindingInfo(place + way.Normalized() * distance));
    }

    /// <summary>The first that one can do and that is meant to be clicked. What can be attacked is locked.</summary>
    Com_Actions? LikelyAction(UnitBase unit)
    {
        // It is fought only by those who mean it.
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
