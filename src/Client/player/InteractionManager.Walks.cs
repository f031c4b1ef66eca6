using System.Numerics;
using PallixResource;
using Tovrin;

namespace Game;

/// <summary>Most actions need the player to be close. See <see cref="ActionWalk"/>.</summary>
public sealed partial class InteractionManager
{
    readonly ActionWalk walk = new();

    /// <summary>The player's current action and its target, as the server last reported.</summary>
    Com_Actions netActType;
    uint netUnit;

    /// <inheritdoc cref="ActionWalk.HasEnded"/>
    public bool IsPathfindingFinished { get => walk.HasEnded; set => walk.HasEnded = value; }

    /// <summary>The player's action that is running on the server; invalid if there is none.</summary>
    internal Com_Actions CurrentAction => netUnit == 0 ? Com_Actions.Invalid : netActType;

    /// <summary>What the player is just taking, which is no target any more; 0 if there is nothing.</summary>
    internal uint TakenUnit => netActType is Com_Actions.Pick or Com_Actions.Pickup or Com_Actions.Harvest ? netUnit : 0;

    public void OnServer_Action_State(Server_Action_State message) =>
        (netActType, netUnit) = ((Com_Actions)message.Actiontype, (uint)message.Targetid);

    /// <summary>Walks to a unit and does the action there.</summary>
    /// <param name="arrivRd">The distance from which the action is possible.</param>
    public void TargetPathfinding(NetActionCmdInfo command, float arrivRd)
    {
        if (Host is not { Alive: true } host || host.IsLocked() || !CheckServerCurrentAction(command)
            || GameApp.Instance.UnitManager.GetUnitByObjId(command.TargetUnit) is not { Alive: true } target)
            return;
        command = command with { ArrivedDistance = arrivRd };
        var position = target.Skin.Position;
        var path = new HeroPathfindingInfo(position, arrivRd, target);
        if (command.Action == Com_Actions.Sitdown && target.Component?.GetComponent<HomeInteractiveComponent>() is { } seats
            && seats.GetFreeSitPos(out int seat, out var beforeSeat))
        {
            command = command with { SitIndex = seat };
            path = new HeroPathfindingInfo(position + beforeSeat, TransformPrefab: target.Data.Prefab);
        }
        else if (command.Action == Com_Actions.Sitdown && host.Owner == target)
            return;
        else if (command.BtnID == MainButton && StructureOf(target) is { Perfrom: HeroStatePathfinding.FromFixedPosition })
            path = new HeroPathfindingInfo(position, TransformPrefab: target.Data.Prefab);

        // Repeated clicks must not restart the walk.
        if (walk.PurposeFor(host) != command)
            StartWalk(host, path, command);
    }

    /// <summary>Walks to a position and builds there.</summary>
    /// <param name="dis">The distance from the building, unless the tables define one.</param>
    public void BuildPathfinding(NetActionCmdInfo command, float dis)
    {
        if (!CheckServerCurrentAction(command))
            return;
        if (command.BuildInfo.RecipeName is { Length: > 0 } recipe
            && DBManager.Getinstance().GetResprefabradiusList().GetEntity(recipe) is { } row)
            dis = row.ColliderRadious;
        WalkBeside(command.BuildInfo.BuildPos, dis, command);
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
            StartWalk(host, new HeroPathfindingInfo(command.DropPos), command);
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
    public void FindPositionAndCallBack(Vector3 target, float radius, Action? callback) =>
        WalkBeside(target, radius, new NetActionCmdInfo(PathFindOverCall: _ => callback?.Invoke()));

    /// <summary>If a walk has ended, does the action that was waiting for this.</summary>
    /// <param name="needFind">Ignored. A player who still walks always stops.</param>
    public void DoPathArrived(bool needFind)
    {
        if (Host is { Alive: true } host)
            walk.Finish(host);
    }

    /// <summary>False if the server is already doing exactly this action.</summary>
    public bool CheckServerCurrentAction(NetActionCmdInfo command) =>
        command.ActionType != InteractionType.Normal || command.TargetUnit != netUnit
        || netActType == Com_Actions.Invalid || netActType != command.Action;

    /// <inheritdoc cref="ActionWalk.DiscardAction"/>
    public void ClearBufferInfo() => walk.DiscardAction();

    /// <inheritdoc cref="ActionWalk.Stop"/>
    public void StopPathLogic()
    {
        if (Host is { } host)
            ActionWalk.Stop(host);
    }

    /// <summary>For scripts; the same as <see cref="BreakAutoClickState"/>.</summary>
    public void StopContinueInteraciont() => BreakAutoClickState();

    /// <summary>Walks somewhere without an action.</summary>
    internal void Walk(HeroPathfindingInfo path)
    {
        if (Host is { Alive: true } host)
            StartWalk(host, path);
    }

    /// <summary>The distance from which an action with a unit is possible.</summary>
    internal static float ActionRange(UnitBase host, UnitBase unit, Com_Actions action) =>
        host.Data!.PhysicsRange + unit.Data!.PhysicsRange + ResactionbuttonExtension.FromCatch((int)action).Range;

    internal static Reshomestructure_global? StructureOf(UnitBase unit) =>
        DBManager.Getinstance().GetReshomestructure_globalList().FindItemByPrefab(unit.Data!.Prefab);

    /// <summary>Whether a building or plant has produced nothing yet. Always true for plots of soil.</summary>
    internal static bool HasNothingYet(UnitBase unit)
    {
        const int Production = 1;
        return StructureOf(unit) is { Tab: Production } && unit.Data!.Prop[ValueType.PropResNum] == 0;
    }

    void StartWalk(PlayerSelf host, HeroPathfindingInfo path, NetActionCmdInfo? action = null)
    {
        // Attacks are repeated. Without this, players who run away would go back to their enemy at once.
        foreach (var button in Btns.Values)
            button.NeedAutoClick &= button.ID == action?.BtnID;
        walk.Start(host, path, action);
    }

    /// <summary>Walks towards a position, and does the action at this distance from it.</summary>
    void WalkBeside(Vector3 position, float distance, NetActionCmdInfo action)
    {
        if (Host is not { Alive: true } host)
            return;
        var offset = (host.Skin.Position - position) with { Y = 0 };
        StartWalk(host, new HeroPathfindingInfo(position + offset.Normalized() * distance), action);
    }
}
