using System.Numerics;
using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent PlayerSelfLevelUp = new(GameMessage.PlayerSelfLevelUp);
    public static readonly GameEvent<bool> InControlLockUI = new(GameMessage.InControlLockUI);
    public static readonly GameEvent<Vector3> LevelMsg_LeftStick = new(GameMessage.LevelMsg_LeftStick);
    public static readonly GameEvent<Vector2> LevelMsg_ClickOnScene = new(GameMessage.LevelMsg_ClickOnScene);

    /// <summary>The player has clicked on another player, and no action is possible.</summary>
    public static readonly GameEvent<UnitBase> LevelMsg_ClickOnPlayer = new(GameMessage.LevelMsg_ClickOnPlayer);

    public static readonly GameEvent<ClientLua_PathfindingReqInfoMsg> LevelMsg_RoleStartPathfinding =
        new(GameMessage.LevelMsg_RoleStartPathfinding);
    public static readonly GameEvent<ClientLua_PathfindingReqInfoMsg> GenerateItem_gotoAndBuild =
        new(GameMessage.GenerateItem_gotoAndBuild);
    public static readonly GameEvent<string> GenerateItem_onBuildBegin = new(GameMessage.GenerateItem_onBuildBegin);
    public static readonly GameEvent<PathfindingResult> Pathfinding_Complete = new(PathfindingComponent.Pathfinding_Complete);
    public static readonly GameEvent<UnitBase> LevelMsg_OnSleepIn = new(GameMessage.LevelMsg_OnSleepIn);

    /// <summary>With a <see cref="FUIActionInfo"/>, or a <see cref="PathfindingTargetInfo"/> if a window has requested the action.</summary>
    public static readonly GameEvent<object> UI_Custom_Action_Msg = new(GameMessage.UI_Custom_Action_Msg);

    public static readonly GameEvent<int> FUI_Buddle_Action_Msg = new(GameMessage.FUI_Buddle_Action_Msg);
    public static readonly GameEvent<NetActionCmdInfo> BGuide_Msg_Compelete_SceneGuide =
        new(GameMessage.BGuide_Msg_Compelete_SceneGuide);
    public static readonly GameEvent<int> GuideTriggerTypePrefab = new(GameMessage.GuideTriggerTypePrefab);
    public static readonly GameEvent<bool> ATTACK_BTN_STATUS = new(GameMessage.ATTACK_BTN_STATUS);
    public static readonly GameEvent<SendLuaValues> FUI_OpenHomeLevelupWnd = new(GameMessage.FUI_OpenHomeLevelupWnd);
    public static readonly GameEvent<ClientLua_PathfindingMsg> LevelMsg_RoleEndPathfinding =
        new(GameMessage.LevelMsg_RoleEndPathfinding);
    public static readonly GameEvent<bool> LevelMsg_ON_PLAYER_DIE_REBORN = new(GameMessage.LevelMsg_ON_PLAYER_DIE_REBORN);
    public static readonly GameEvent TaskTrack = new(GameMessage.TaskTrack);
    public static readonly GameEvent HideTaskTrack = new(GameMessage.HideTaskTrack);
    public static readonly GameEvent<int> SetSkillButtonEnable = new(GameMessage.SetSkillButtonEnable);
    public static readonly GameEvent<int> SetSkillButtonDisable = new(GameMessage.SetSkillButtonDisable);
    public static readonly GameEvent<int> SetSkillJoystickStatusNormal = new(GameMessage.SetSkillJoystickStatusNormal);
    public static readonly GameEvent<int> SetSkillJoystickStatusError = new(GameMessage.SetSkillJoystickStatusError);
    public static readonly GameEvent SetProgressBarTime = new(GameMessage.SetProgressBarTime);
    public static readonly GameEvent<UnitBase> InUnitTriggerRange = new(GameMessage.InUnitTriggerRange);
    public static readonly GameEvent<UnitBase> OutUnitTriggerRange = new(GameMessage.OutUnitTriggerRange);
    public static readonly GameEvent<UnitBase> FUIMsg_MainWnd_NearBossInfo = new(GameMessage.FUIMsg_MainWnd_NearBossInfo);
    public static readonly GameEvent<UnitBase> FUIMsg_MainWnd_FarBossInfo = new(GameMessage.FUIMsg_MainWnd_FarBossInfo);
    public static readonly GameEvent<bool> FUIMsg_OnFullDarkStateChange = new(GameMessage.FUIMsg_OnFullDarkStateChange);
    public static readonly GameEvent<UnitUptMgr.FUIActionIdAppearMsg> FUIMsg_Unit_Action_Appear_Or_Disappear =
        new(GameMessage.FUIMsg_Unit_Action_Appear_Or_Disappear);
}
