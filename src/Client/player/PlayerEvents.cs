using System.Numerics;
using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent PlayerSelfLevelUp = new(GameMessage.PlayerSelfLevelUp);
    /// <summary>True when the server takes control of the player's unit, and false afterwards.</summary>
    public static readonly GameEvent<bool> InControlLockUI = new(GameMessage.InControlLockUI);
    /// <summary>The direction of the joystick or the arrow keys has changed. Zero if the player lets go.</summary>
    public static readonly GameEvent<Vector3> LevelMsg_LeftStick = new(GameMessage.LevelMsg_LeftStick);
    /// <summary>Raised by scripts when the player clicks on the world.</summary>
    public static readonly GameEvent<Vector2> LevelMsg_ClickOnScene = new(GameMessage.LevelMsg_ClickOnScene);

    /// <summary>The player has clicked on another player, and no action is possible.</summary>
    public static readonly GameEvent<UnitBase> LevelMsg_ClickOnPlayer = new(GameMessage.LevelMsg_ClickOnPlayer);

    /// <summary>Raised by scripts to let the player walk somewhere.</summary>
    public static readonly GameEvent<ClientLua_PathfindingReqInfoMsg> LevelMsg_RoleStartPathfinding =
        new(GameMessage.LevelMsg_RoleStartPathfinding);
    /// <summary>Raised by scripts to let the player walk to a place and build something there.</summary>
    public static readonly GameEvent<ClientLua_PathfindingReqInfoMsg> GenerateItem_gotoAndBuild =
        new(GameMessage.GenerateItem_gotoAndBuild);
    /// <summary>The player starts to build something. Carries the recipe.</summary>
    public static readonly GameEvent<string> GenerateItem_onBuildBegin = new(GameMessage.GenerateItem_onBuildBegin);
    /// <summary>The player's walk along a path has ended.</summary>
    public static readonly GameEvent<PathfindingResult> Pathfinding_Complete = new(PathfindingComponent.Pathfinding_Complete);
    /// <summary>The player wants to sleep. Carries the bed or tent.</summary>
    public static readonly GameEvent<UnitBase> LevelMsg_OnSleepIn = new(GameMessage.LevelMsg_OnSleepIn);

    /// <summary>
    /// A window must handle an action. Carries a <see cref="FUIActionInfo"/>, or a <see cref="PathfindingTargetInfo"/> if a window has
    /// requested the action.
    /// </summary>
    public static readonly GameEvent<object> UI_Custom_Action_Msg = new(GameMessage.UI_Custom_Action_Msg);

    /// <summary>Shows a unit's bubble. Carries the id of the unit.</summary>
    public static readonly GameEvent<int> FUI_Buddle_Action_Msg = new(GameMessage.FUI_Buddle_Action_Msg);
    /// <summary>The player begins an action. The tutorial may wait for it.</summary>
    public static readonly GameEvent<NetActionCmdInfo> BGuide_Msg_Compelete_SceneGuide =
        new(GameMessage.BGuide_Msg_Compelete_SceneGuide);
    /// <summary>An action was sent to the server. Carries the id of its target.</summary>
    public static readonly GameEvent<int> GuideTriggerTypePrefab = new(GameMessage.GuideTriggerTypePrefab);
    /// <summary>Whether the attack button is enabled.</summary>
    public static readonly GameEvent<bool> ATTACK_BTN_STATUS = new(GameMessage.ATTACK_BTN_STATUS);
    /// <summary>Opens the window that upgrades a building at home.</summary>
    public static readonly GameEvent<SendLuaValues> FUI_OpenHomeLevelupWnd = new(GameMessage.FUI_OpenHomeLevelupWnd);
    /// <summary>Tells scripts whether a walk has reached its target.</summary>
    public static readonly GameEvent<ClientLua_PathfindingMsg> LevelMsg_RoleEndPathfinding =
        new(GameMessage.LevelMsg_RoleEndPathfinding);
    /// <summary>False when the player dies, and true when the player is alive again.</summary>
    public static readonly GameEvent<bool> LevelMsg_ON_PLAYER_DIE_REBORN = new(GameMessage.LevelMsg_ON_PLAYER_DIE_REBORN);
    /// <summary>Shows the quest tracker.</summary>
    public static readonly GameEvent TaskTrack = new(GameMessage.TaskTrack);
    /// <summary>Hides the quest tracker.</summary>
    public static readonly GameEvent HideTaskTrack = new(GameMessage.HideTaskTrack);
    /// <summary>A skill can be used now. Carries its id, like the next three events.</summary>
    public static readonly GameEvent<int> SetSkillButtonEnable = new(GameMessage.SetSkillButtonEnable);
    public static readonly GameEvent<int> SetSkillButtonDisable = new(GameMessage.SetSkillButtonDisable);
    public static readonly GameEvent<int> SetSkillJoystickStatusNormal = new(GameMessage.SetSkillJoystickStatusNormal);
    /// <summary>The player aims the skill at a position where it can't be used.</summary>
    public static readonly GameEvent<int> SetSkillJoystickStatusError = new(GameMessage.SetSkillJoystickStatusError);
    /// <summary>The player casts a skill that takes time.</summary>
    public static readonly GameEvent SetProgressBarTime = new(GameMessage.SetProgressBarTime);
    /// <summary>A unit has come near the player.</summary>
    public static readonly GameEvent<UnitBase> InUnitTriggerRange = new(GameMessage.InUnitTriggerRange);
    /// <summary>A unit is no longer near the player.</summary>
    public static readonly GameEvent<UnitBase> OutUnitTriggerRange = new(GameMessage.OutUnitTriggerRange);
    public static readonly GameEvent<UnitBase> FUIMsg_MainWnd_NearBossInfo = new(GameMessage.FUIMsg_MainWnd_NearBossInfo);
    public static readonly GameEvent<UnitBase> FUIMsg_MainWnd_FarBossInfo = new(GameMessage.FUIMsg_MainWnd_FarBossInfo);
    /// <summary>Despite its name, true if there is light around the player.</summary>
    public static readonly GameEvent<bool> FUIMsg_OnFullDarkStateChange = new(GameMessage.FUIMsg_OnFullDarkStateChange);
    /// <summary>The player can now talk to an NPC, or no longer.</summary>
    public static readonly GameEvent<UnitUptMgr.FUIActionIdAppearMsg> FUIMsg_Unit_Action_Appear_Or_Disappear =
        new(GameMessage.FUIMsg_Unit_Action_Appear_Or_Disappear);
}
