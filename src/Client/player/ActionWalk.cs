using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The walk of the local player's unit, and the action that waits for its end. A new walk replaces both.</summary>
sealed class ActionWalk
{
    /// <summary>The id of the text "That's too far away to build."</summary>
    const int TooFarToBuild = 130;

    /// <summary>The id of the text "You can't get there."</summary>
    internal const int OutOfReach = 85006;

    const float MaxSquaredBuildDistance = 10;

    /// <summary>If the target has moved no farther than this, the player doesn't follow it again.</summary>
    const float Margin = 0.7f;

    NetActionCmdInfo? waiting;

    /// <summary>Where the walk leads, or where its target stood at the beginning.</summary>
    Vector3 goal;

    /// <summary>The walk has ended, even if the player didn't arrive.</summary>
    public bool HasEnded { get; set; }

    /// <summary>Lets go of the stick, and starts a walk. If the target of the action is already close, the action follows at once.</summary>
    public void Start(PlayerSelf host, HeroPathfindingInfo path, NetActionCmdInfo? action = null)
    {
        host.LetGoOfStick();
        bool isClose = action != null && path.TargetUnit is { } unit && unit.SqrLengthWithHost < path.ArriveRd * path.ArriveRd;
        (waiting, HasEnded, goal) = (action, isClose, path.EndPos);
        if (isClose)
            Finish(host);
        else
            host.State.OnHeroPathfinding(path);
    }

    /// <summary>Ends the walk, unless the player moves with the stick.</summary>
    public static void Stop(PlayerSelf host)
    {
        if (host.State.CurState is HeroStatePathfinding)
            host.State.OnIdleWithNoTag();
    }

    /// <summary>Discards the action that waits for the end of the walk.</summary>
    public void DiscardAction() => waiting = null;

    /// <summary>What the player is walking to do; null if there is nothing.</summary>
    public NetActionCmdInfo? PurposeFor(PlayerSelf host) => host.State.CurState is HeroStatePathfinding ? waiting : null;

    /// <summary>If the walk has ended, does the action that was waiting for this.</summary>
    public void Finish(PlayerSelf host)
    {
        if (!HasEnded)
            return;
        HasEnded = false;
        if (waiting is not { } action)
            return;
        Stop(host);
        waiting = null;
        var target = GameApp.Instance.UnitManager.GetUnitByObjId(action.TargetUnit);
        if (action.TargetUnit != 0 ? CanReach(host, target, action) : CanBuild(host, action.BuildInfo.BuildPos))
        {
            // The owner can't collect anything from a building that has produced nothing yet.
            if (action.BtnID != InteractionManager.MainButton || host.Data!.IsVisitor == 1 || target == null
                || !InteractionManager.HasNothingYet(target))
                DInteractionUtil.SendNetMsg(action);
        }
        else if (target is { Alive: true } && Vector3.Distance(target.Skin.Position, goal) > Margin)
            Start(host, new HeroPathfindingInfo(target.Skin.Position, action.ArrivedDistance, target), action);
        else if (target is { Alive: true })
            GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(OutOfReach));
    }

    static bool CanReach(PlayerSelf host, UnitBase? target, NetActionCmdInfo action)
    {
        if (target is not { Alive: true })
            return false;
        if (InteractionManager.StructureOf(target) is { Orientation: HeroStatePathfinding.TowardCamera })
        {
            host.Skin!.FaceDirection = ActorFaceEnum.FACING_DOWN;
            return true;
        }
        host.Face2TargetPos(target.Skin.Position);
        var offset = target.Skin.Position - host.Skin!.Position;
        return action.Action == Com_Actions.Attack || action.ArrivedDistance == 0
            || new Vector2(offset.X, offset.Z).Length() <= action.ArrivedDistance + Margin;
    }

    static bool CanBuild(PlayerSelf host, Vector3 position)
    {
        if (position == Vector3.Zero)
            return true; // The action builds nothing.
        host.Face2TargetPos(position);
        if (Vector3.DistanceSquared(host.Skin!.Position, position) < MaxSquaredBuildDistance)
            return true;
        host.ShowTalk_ntf(TooFarToBuild);
        return false;
    }
}
