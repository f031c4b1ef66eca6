using System.Numerics;
using Tovrin;

namespace Game;

/// <summary>The player taps the world, or a window wants something of his unit.</summary>
public partial class PlayerSelf
{
    /// <summary>So far from the middle of a building it stands while it builds, unless the recipe says otherwise.</summary>
    const float BesideBuilding = 2;

    public void OnClickScreen(GEvent e)
    {
        if (e.Data is Vector2 point && !OperationLock && !InForcedMove && TimeOutOperationLock <= 0)
            GameApp.Instance.InteractionManager.ClickScene(WorldMapManager.ScreenToWorldPos(point));
    }

    public void OnStartPathfinding(GEvent e)
    {
        if (e.Data is not ClientLua_PathfindingReqInfoMsg request || OperationLock)
            return;
        GameApp.Instance.InteractionManager.ClearBufferInfo();
        State.OnHeroPathfinding(new HeroPathfindingInfo(request.targetPos, request.ArriveRd));
    }

    public void OnGotoAndBuild(GEvent e)
    {
        if (e.Data is not ClientLua_PathfindingReqInfoMsg request || request is { itemObjId: 0, prefabName: not { Length: > 0 } })
            return;
        var command = request.itemObjId != 0
            ? new NetActionCmdInfo(InteractionType.BuildInstance, BuildInfo: new BuildCmdInfo(
                request.targetPos, InstanceId: (uint)request.itemObjId, Direction: request.Direction))
            : new NetActionCmdInfo(InteractionType.Build, BuildInfo: new BuildCmdInfo(
                request.targetPos, request.prefabName, Direction: request.Direction));
        GameApp.Instance.InteractionManager.BuildPathfinding(command, BesideBuilding);
    }

    /// <summary>The stick no longer says where it goes, until it is moved again.</summary>
    internal void LetGoOfStick()
    {
        if (!KeepMoveBtnTouched)
            return;
        KeepMoveBtnTouched = false;
        if (State.CurState is HeroStateRunWithNoTag)
            State.OnIdleWithNoTag();
    }

    /// <summary>The server is about to be asked for something that is done standing.</summary>
    internal void StandToAct()
    {
        if (!Alive)
            return;
        SetTimeOutOperationLock(TIMEOUT_OPEARATION_LOCK_INTERVAL);
        SendSyncPosition(Skin.Position, beIdle: true);
        SetMoveDir2JoystickDir();
    }
}
