/*
 * Gives scripts the strings under which global events are raised and heard. GameEvent hands its
 * name to GameApp, whose dispatcher uses it as a dictionary key. That lookup compares exactly,
 * case included, so a name that is off by one letter is simply another event: its listeners aren't
 * called and no error appears. There are only constants here, which tell neither the type of an
 * event's data nor when it is raised. The values are all distinct and must stay so, because two
 * equal ones would merge into one event.
 */
namespace Game;

/// <summary>
/// The names of the global events, for scripts. An event's name is the value of its constant, which sometimes differs from the
/// constant's own name.
/// </summary>
[ForScripts]
public static class GameMessage
{
    // Connection and reconnect
    public const string ConnectMsg_Connect_Success = "ConnectMsg_Connect_Success";
    /// <summary>
    /// The compiler copies a constant into each assembly that uses it. After changing a value,
    /// rebuild them all, or the old and the new string will name two different events.
    /// </summary>
    public const string ConnectMsg_Connect_Fail = "ConnectMsg_Connect_Fail";
    /// <summary>
    /// The lobby has its own pair of names for success and failure. Code that waits for either
    /// outcome adds its listener to both and removes it from both; GEvent.AddCompleteAndFail covers
    /// only its own two events.
    /// </summary>
    public const string ConnectMsg_Lobby_Success = "ConnectMsg_Lobby_Success";
    public const string ConnectMsg_Lobby_Fail = "ConnectMsg_Lobby_Fail";
    /// <summary>
    /// Written with a capital C, unlike GameDisconnectStart and GameNetDisconnect below. The three
    /// are separate events, and a listener of one isn't called for the others.
    /// </summary>
    public const string ConnectMsg_DisConnect = "ConnectMsg_DisConnect";
    public const string HasGamePublicKey = "HasGamePublicKey";
    public const string HasLobbyPublicKey = "HasLobbyPublicKey";
    public const string Game_Reset_Connect = "Game_Reset_Connect";
    public const string GameSendPingToLua = "GameSendPingToLua";
    public const string GameDisconnectStart = "GameDisconnectStart";
    /// <summary>
    /// Underscores count in the comparison. This name has them and GameReconnectOnReturnLoginWnd
    /// has none, so neither can be derived from the other.
    /// </summary>
    public const string Game_Reconnect_Show_LoginWnd = "Game_Reconnect_Show_LoginWnd";
    public const string GameNeedEnterGameAgain = "GameNeedEnterGameAgain";
    public const string GameServerReconnectSuccessMsg = "GameServerReconnectSuccessMsg";
    public const string GameReconnectOnReturnLoginWnd = "GameReconnectOnReturnLoginWnd";
    public const string GameNetDisconnect = "GameNetDisconnect";
    public const string InvalidServerMsgNeedBack2Login = "InvalidServerMsgNeedBack2Login";

    // Login, language and content
    public const string SavedPasswordFound = "SavedPasswordFound";
    /// <summary>
    /// Notconnect has a small c, in the constant and in the value. It's another event than
    /// GameNetDisconnect in the group above.
    /// </summary>
    public const string GameNetNotconnect = "GameNetNotconnect";
    public const string GameGetServerUrlSuccess = "GameGetServerUrlSuccess";
    public const string GameGetLobbyInfoSuccess = "GameGetLobbyInfoSuccess";
    public const string GameReLoginLobbySuccess = "GameReLoginLobbySuccess";
    public const string GameEnterServerNeedQueue = "GameEnterServerNeedQueue";
    public const string GameGetQueuePingRes = "GameGetQueuePingRes";
    public const string GameAccountIsBan = "GameAccountIsBan";
    public const string GameLoginEnterLobby = "GameLoginEnterLobby";
    public const string Game_Server_List_Initial_End = "Game_Server_List_Initial_End";
    public const string Game_Language_Changed = "Game_Language_Changed";
    public const string LockRoleChangeOp = "LockRoleChangeOp";
    public const string GameDataConfigRefreshed = "GameDataConfigRefreshed";
    public const string ServerSendSettingData = "ServerSendSettingData";
    public const string PlayerSettingsChanged = "PlayerSettingsChanged";
    public const string OnAppSetQuality = "OnAppSetQuality";
    public const string Android_Back_Btn = "Android_Back_Btn";

    // Level and map
    public const string LevelMsg_LoadSceneComplete = "LevelMsg_LoadSceneComplete";
    /// <summary>
    /// A prefix such as LevelMsg_ is just a part of the string. The dispatcher knows no groups, so
    /// there is no way to listen to a whole prefix with one call.
    /// </summary>
    public const string LevelMsg_ExitSceneComplete = "LevelMsg_ExitSceneComplete";
    public const string LevelMsg_ServerChangeWorldNewUrl = "LevelMsg_ServerChangeWorldNewUrl";
    public const string LevelMsg_EnterTriggerDynamic = "LevelMsg_EnterTriggerDynamic";
    public const string LevelMsg_OnAddIcon = "LevelMsg_OnAddIcon";
    public const string LevelMsg_OnDeleteIcon = "LevelMsg_OnDeleteIcon";
    public const string LevelMsg_OnChangeMinimapScale = "LevelMsg_OnChangeMinimapScale";
    public const string MinimapGenerate = "MinimapGenerate";
    public const string SetMainLogString = "SetMainLogString";
    public const string LevelMsg_HomeWeatherChange = "LevelMsg_HomeWeatherChange";
    /// <summary>
    /// The weather events don't share a prefix: this one and the next start with WeatherMsg_, the
    /// one before with LevelMsg_.
    /// </summary>
    public const string WeatherMsg_Change_WeatherType = "WeatherMsg_Change_WeatherType";
    public const string WeatherMsg_Change_BWind = "WeatherMsg_Change_BWind";
    public const string LevelMsg_CameraTargetRotation = "LevelMsg_CameraTargetRotation";
    /// <summary>
    /// Flollow is spelled this way in the value too. A script that passes a plain string needs the
    /// same spelling.
    /// </summary>
    public const string CameraMsg_FlollowOver = "CameraMsg_FlollowOver";
    /// <summary>
    /// Contains the whole previous name, but the lookup takes only full names. Raising
    /// CameraMsg_FlollowOver doesn't call the listeners of this event.
    /// </summary>
    public const string CameraMsg_FlollowOver_Immediately = "CameraMsg_FlollowOver_Immediately";
    /// <summary>
    /// A C# name can't contain a dot, so the constant has an underscore where the value has the
    /// dot. The string "TaskEvent_QuitWorldByTaskEvent" would be a different event.
    /// </summary>
    public const string TaskEvent_QuitWorldByTaskEvent = "TaskEvent.QuitWorldByTaskEvent";
    /// <summary>
    /// Not tied to LevelMsg_EnterTriggerDynamic above; listeners of one don't hear the other.
    /// </summary>
    public const string Trigger_Event_Enter = "Trigger_Event_Enter";
    public const string Trigger_Event_Exit = "Trigger_Event_Exit";

    // Home
    public const string HomeLevelUp = "HomeLevelUp";
    /// <summary>
    /// Three similar names are three events: HomeLevelUp, this one, and this one with End. Choose
    /// by the full value when adding a listener.
    /// </summary>
    public const string GameMsgHomeLevelUp = "GameMsgHomeLevelUp";
    public const string GameMsgHomeLevelUpEnd = "GameMsgHomeLevelUpEnd";
    public const string LevelMsg_OnHomeEnterBuildMenu = "LevelMsg_OnHomeEnterBuildMenu";
    public const string LevelMsg_OnHomeBuildModeChanged = "LevelMsg_OnHomeBuildModeChanged";
    public const string LevelMsg_OnSceneTouchBegin = "LevelMsg_OnSceneTouchBegin";
    public const string LevelMsg_OnResetSceneTouchBegin = "LevelMsg_OnResetSceneTouchBegin";
    public const string ClickBuildModleBuilding = "ClickBuildModleBuilding";
    public const string UnlockHomeTile = "UnlockHomeTile";
    public const string GameMsg_HideUnlockTileArrow = "GameMsg_HideUnlockTileArrow";
    public const string GameMsg_RefreshUnlockTilePosition = "GameMsg_RefreshUnlockTilePosition";
    /// <summary>
    /// Levelup has a small u here, but a capital one in HomeLevelUp.
    /// </summary>
    public const string FUI_OpenHomeLevelupWnd = "FUI_OpenHomeLevelupWnd";
    public const string EntryProsperityRankList = "EntryProsperityRankList";
    public const string HomeProsperityData = "HomeProsperityData";

    // Units
    public const string UnitBaseCreated = "UnitBaseCreated";
    /// <summary>
    /// Starts with On, while UnitBaseCreated doesn't, so the name of one can't be guessed from the
    /// other.
    /// </summary>
    public const string OnUnitBaseDestroy = "OnUnitBaseDestroy";
    public const string InUnitTriggerRange = "InUnitTriggerRange";
    public const string OutUnitTriggerRange = "OutUnitTriggerRange";
    /// <summary>
    /// The value drops FUIMsg_ and has a dot after MainWnd. The next constant works the same way,
    /// but FUIMsg_Unit_Action_Appear_Or_Disappear keeps its prefix in the value.
    /// </summary>
    public const string FUIMsg_MainWnd_NearBossInfo = "MainWnd.NearBossInfo";
    public const string FUIMsg_MainWnd_FarBossInfo = "MainWnd.FarBossInfo";
    public const string FUIMsg_Unit_Action_Appear_Or_Disappear = "FUIMsg_Unit_Action_Appear_Or_Disappear";
    public const string OnUpdateTravelShopAnim = "OnUpdateTravelShopAnim";
    /// <summary>
    /// The value has a prefix and the word Play, which the constant lacks. When a listener fails,
    /// EventListener logs the value, so search the log for "AnimMsg_AnimPlayComplete".
    /// </summary>
    public const string AnimCompleteMsg = "AnimMsg_AnimPlayComplete";
    /// <summary>
    /// Here the value is the constant's name with AnimMsg_ in front, while
    /// OnJAnimAssetsLoadComplete below has no such prefix.
    /// </summary>
    public const string AnimLoadCompleteMsg = "AnimMsg_AnimLoadCompleteMsg";
    public const string OnJAnimAssetsLoadComplete = "OnJAnimAssetsLoadComplete";
    /// <summary>
    /// In this and the next eight constants, only the values have underscores between the words:
    /// UIBuffPlayerAdd stands for "UI_Buff_Player_Add".
    /// </summary>
    public const string UIBuffAdd = "UI_Buff_Add";
    public const string UIBuffUpdate = "UI_Buff_Update";
    public const string UIBuffRemove = "UI_Buff_Remove";
    public const string UIBuffPlayerAdd = "UI_Buff_Player_Add";
    public const string UIBuffPlayerUpdate = "UI_Buff_Player_Update";
    public const string UIBuffPlayerRemove = "UI_Buff_Player_Remove";
    /// <summary>
    /// These three repeat the actions of the UI player events under names of their own. Raising
    /// "UI_Buff_Player_Add" doesn't reach listeners of "Lua_Buff_Player_Add"; whoever wants both
    /// must raise both.
    /// </summary>
    public const string LuaBuffPlayerAdd = "Lua_Buff_Player_Add";
    public const string LuaBuffPlayerUpdate = "Lua_Buff_Player_Update";
    public const string LuaBuffPlayerRemove = "Lua_Buff_Player_Remove";

    // Local player
    public const string Create_PlayerSelf_Unit = "Create_PlayerSelf_Unit";
    public const string PlayerSelfLevelUp = "PlayerSelfLevelUp";
    public const string HeroPropChanged = "HeroPropChanged";
    public const string HeroRunBreakPathFinding = "HeroRunBreakPathFinding";
    public const string InControlLockUI = "InControlLockUI";
    public const string LevelMsg_LeftStick = "LevelMsg_LeftStick";
    public const string LevelMsg_RightStick = "LevelMsg_RightStick";
    public const string LevelMsg_ClickOnScene = "LevelMsg_ClickOnScene";
    public const string LevelMsg_ClickOnPlayer = "LevelMsg_ClickOnPlayer";
    public const string LevelMsg_DragItemOnScene = "LevelMsg_DragItemOnScene";
    public const string LevelMsg_RoleStartPathfinding = "LevelMsg_RoleStartPathfinding";
    public const string LevelMsg_RoleEndPathfinding = "LevelMsg_RoleEndPathfinding";
    public const string LevelMsg_OnSleepIn = "LevelMsg_OnSleepIn";
    /// <summary>
    /// The second half is in capitals, and case counts in the lookup.
    /// </summary>
    public const string LevelMsg_ON_PLAYER_DIE_REBORN = "LevelMsg_ON_PLAYER_DIE_REBORN";
    /// <summary>
    /// The value has a dot after Death, as has that of the next constant. Both differ from
    /// LevelMsg_ON_PLAYER_DIE_REBORN, which is an event of its own.
    /// </summary>
    public const string Death_OnEnterReborn = "Death.OnEnterReborn";
    public const string Death_OnExitReborn = "Death.OnExitReborn";
    public const string LevelMsg_WeaponChanged = "LevelMsg_WeaponChanged";
    public const string LevelMsg_SkillChanged = "LevelMsg_SkillChanged";
    public const string SetSkillButtonEnable = "SetSkillButtonEnable";
    public const string SetSkillButtonDisable = "SetSkillButtonDisable";
    public const string SetSkillJoystickStatusNormal = "SetSkillJoystickStatusNormal";
    public const string SetSkillJoystickStatusError = "SetSkillJoystickStatusError";
    public const string SetProgressBarTime = "SetProgressBarTime";
    public const string CD_Btn_Click = "CD_Btn_Click";
    public const string CdOverMessage = "CdOverMessage";
    public const string ATTACK_BTN_STATUS = "ATTACK_BTN_STATUS";
    /// <summary>
    /// In this and the next three, the first underscore is a dot in the value. The last of them
    /// goes on with a small letter after it: "MainWnd.onSetLockInfo".
    /// </summary>
    public const string MainWnd_OnAttackTouched = "MainWnd.OnAttackTouched";
    public const string MainWnd_OnMainBtnTouched = "MainWnd.OnMainBtnTouched";
    public const string MainWnd_OnSubBtnTouched = "MainWnd.OnSubBtnTouched";
    public const string MainWnd_onSetLockInfo = "MainWnd.onSetLockInfo";
    public const string UI_Custom_Action_Msg = "UI_Custom_Action_Msg";
    public const string FUI_Buddle_Action_Msg = "FUI_Buddle_Action_Msg";
    public const string FUIMsg_OnAttackHurtEffectChange = "FUIMsg_OnAttackHurtEffectChange";
    public const string FUIMsg_OnLowSanityEffectChange = "FUIMsg_OnLowSanityEffectChange";
    public const string FUIMsg_OnColdStateChange = "FUIMsg_OnColdStateChange";
    public const string FUIMsg_OnHotStateChange = "FUIMsg_OnHotStateChange";
    public const string FUIMsg_OnFullDarkStateChange = "FUIMsg_OnFullDarkStateChange";

    // Bags and crafting
    public const string LevelMsg_OnOpenContainer = "LevelMsg_OnOpenContainer";
    public const string LevelMsg_OnCloseContainer = "LevelMsg_OnCloseContainer";
    public const string LevelMsg_OnReloadPlayerExtraBag = "LevelMsg_OnReloadPlayerExtraBag";
    /// <summary>
    /// The part before the dot is all in small letters, unlike "MainWnd." and "TaskWnd.". The
    /// string "BagWnd.OnBagWndClose" would be another event.
    /// </summary>
    public const string bagwnd_OnBagWndClose = "bagwnd.OnBagWndClose";
    /// <summary>
    /// After the dot, this value and the next two go on with a small letter. The third has another
    /// first part, GenerateMenuWnd.
    /// </summary>
    public const string GenerateItem_gotoAndBuild = "GenerateItem.gotoAndBuild";
    public const string GenerateItem_onBuildBegin = "GenerateItem.onBuildBegin";
    public const string GenerateMenuWnd_onSetCurrScience = "GenerateMenuWnd.onSetCurrScience";

    // Tasks, talk and story
    public const string TaskWnd_OnTaskRefreshed = "TaskWnd.OnTaskRefreshed";
    /// <summary>
    /// Ends like "TaskWnd.OnTaskRefreshed", but the part before the dot belongs to the name. Code
    /// that should react to both needs a listener on each.
    /// </summary>
    public const string MainWnd_OnTaskRefreshed = "MainWnd.OnTaskRefreshed";
    public const string PublishTaskChangeMsg = "PublishTaskChangeMsg";
    public const string TaskTrack = "TaskTrack";
    public const string HideTaskTrack = "HideTaskTrack";
    /// <summary>
    /// The three TaskModel values have a dot, while TaskTrack and HideTaskTrack above are the same
    /// as their constants.
    /// </summary>
    public const string TaskModel_OnTaskAddTimer = "TaskModel.OnTaskAddTimer";
    public const string TaskModel_OnTaskRemoveTimer = "TaskModel.OnTaskRemoveTimer";
    public const string TaskModel_UpdateRedDotState = "TaskModel.UpdateRedDotState";
    public const string GetTaskGuideID = "GetTaskGuideID";
    /// <summary>
    /// Longer than GetTaskGuideID by one word, and a separate event.
    /// </summary>
    public const string GetTaskGuideIDStatus = "GetTaskGuideIDStatus";
    public const string UpdateExitBtn = "UpdateExitBtn";
    public const string LevelMsg_NPCGracesTask = "LevelMsg_NPCGracesTask";
    /// <summary>
    /// This value and the next keep their underscores, although TaskEvent_ChapterSettlement, which
    /// looks alike, stands for "TaskEvent.ChapterSettlement". Only the value shows which form
    /// applies.
    /// </summary>
    public const string TaskEvent_TaskAccept_Tips = "TaskEvent_TaskAccept_Tips";
    public const string TaskEvent_TaskComplete_Tips = "TaskEvent_TaskComplete_Tips";
    public const string TaskEvent_ChapterSettlement = "TaskEvent.ChapterSettlement";
    /// <summary>
    /// Only the first underscore turns into a dot; the others stay, as in "NPC.On_NPC_Created".
    /// </summary>
    public const string NPC_On_NPC_Created = "NPC.On_NPC_Created";
    /// <summary>
    /// Case varies among the three pop events: "NpcPop.NPC_Pop_Update", "NpcPop.Npc_Pop_Remove" and
    /// "NPCPop.NPC_Pop_TaskCheck". Use the constants, since a string made by analogy would miss the
    /// listeners.
    /// </summary>
    public const string NpcPop_NPC_Pop_Update = "NpcPop.NPC_Pop_Update";
    public const string NpcPop_Npc_Pop_Remove = "NpcPop.Npc_Pop_Remove";
    public const string NPCPop_NPC_Pop_TaskCheck = "NPCPop.NPC_Pop_TaskCheck";
    public const string LevelMsg_NPCTalkMsg = "LevelMsg_NPCTalkMsg";
    public const string FUIMsg_NPC_Talking_State_Change = "FUIMsg_NPC_Talking_State_Change";
    public const string FUIMsg_PlayerClickWnd_GoNextTalk = "FUIMsg_PlayerClickWnd_GoNextTalk";
    public const string FUIMsg_CommonSubmitWnd_NPCSubmitTask = "FUIMsg_CommonSubmitWnd_NPCSubmitTask";
    /// <summary>
    /// Has Talk added to the previous name. Both are complete names, so neither includes the
    /// other's listeners.
    /// </summary>
    public const string FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk = "FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk";
    public const string MainWnd_AddOneTalkWithPare = "MainWnd.AddOneTalkWithPare";
    public const string MainWnd_AddTalkByString = "MainWnd.AddTalkByString";
    /// <summary>
    /// After the dot, this value is in small letters with underscores, unlike the two before it.
    /// </summary>
    public const string MainWnd_stop_talk_by_id = "MainWnd.stop_talk_by_id";
    /// <summary>
    /// The constant ends in Rsp but the value in Req, and the dispatcher sees only the value. The
    /// same goes for the end event below. A script that passes "Story_Msg_Start_Rsp" as a string
    /// misses these listeners.
    /// </summary>
    public const string Story_Msg_Start_Rsp = "Story_Msg_Start_Req";
    public const string Story_Msg_End_Rsp = "Story_Msg_End_Req";
    /// <summary>
    /// Here it's the constant that has the ending Req, and the value has none.
    /// </summary>
    public const string Story_Msg_Skip_Story_Req = "Story_Msg_Skip_Story";
    /// <summary>
    /// The value starts with "Stroy_", while its neighbours start with "Story_". Changing it on one
    /// side only would cut the raiser off from the listeners.
    /// </summary>
    public const string Story_Msg_UI_Function = "Stroy_Msg_UI_Function";
    public const string Story_Msg_UI_Reset = "Story_Msg_UI_Reset";

    // Guide, unlocks and queued windows
    public const string GuideShow = "GuideShow";
    public const string BGuide_Msg_UI_DoStepAction = "BGuide_Msg_UI_DoStepAction";
    public const string BGuide_Msg_Camera_DoStepAction = "BGuide_Msg_Camera_DoStepAction";
    /// <summary>
    /// Compelete is spelled the same in the value, as it is in the next one.
    /// </summary>
    public const string BGuide_Msg_CompeleteStepAction = "BGuide_Msg_CompeleteStepAction";
    public const string BGuide_Msg_Compelete_SceneGuide = "BGuide_Msg_Compelete_SceneGuide";
    /// <summary>
    /// The constant speaks of completion, but the value is "BGuide_Msg_Destory_GuideNode". That is
    /// the text to look for in logs and in scripts that use plain strings.
    /// </summary>
    public const string BGuide_Msg_GuideNode_Complete = "BGuide_Msg_Destory_GuideNode";
    public const string GuideTriggerTypePrefab = "GuideTriggerTypePrefab";
    /// <summary>
    /// The System_ names have unLock with a small u in front, but two of them continue with UnLock
    /// later on, as in "System_unLock_Module_Step_UnLock_UI".
    /// </summary>
    public const string System_unLock_All_Module = "System_unLock_All_Module";
    public const string System_unLock_Module_Check = "System_unLock_Module_Check";
    public const string System_unLock_Module_Step_UnLock_First = "System_unLock_Module_Step_UnLock_First";
    public const string System_unLock_Module_Step_UnLock_UI = "System_unLock_Module_Step_UnLock_UI";
    public const string System_unLock_Module_Step_Guide = "System_unLock_Module_Step_Guide";
    public const string System_unLock_Module_Step_Guide_End = "System_unLock_Module_Step_Guide_End";
    public const string System_unLock_Module_Step_End = "System_unLock_Module_Step_End";
    public const string TaskEvent_PlayCG = "TaskEvent_PlayCG";
    public const string GameMsgPlayCGStateEvent = "GameMsgPlayCGStateEvent";
    public const string GameMsgPlayCGEnd = "GameMsgPlayCGEnd";
    /// <summary>
    /// Begins with the whole of GameMsgPlayCGEnd, yet it's raised and heard separately.
    /// </summary>
    public const string GameMsgPlayCGEndRefreshUI = "GameMsgPlayCGEndRefreshUI";
    public const string EventQueue_NewFirstGetItem = "EventQueue_NewFirstGetItem";
    public const string EventQueue_EndFirstGetItem = "EventQueue_EndFirstGetItem";
    /// <summary>
    /// From here on the prefix is GameMsg_ with an underscore, while the PlayCG names above have
    /// GameMsg without one.
    /// </summary>
    public const string GameMsg_GetReward = "GameMsg_GetReward";
    public const string OnGetShopReward = "OnGetShopReward";
    public const string OnGetCommonItemReward = "OnGetCommonItemReward";
    public const string GameMsg_ShowRich = "GameMsg_ShowRich";
    public const string GameMsg_ShowShop = "GameMsg_ShowShop";
    public const string GameMsg_ShowAchivement = "GameMsg_ShowAchivement";
    public const string GameMsg_ShowTalent = "GameMsg_ShowTalent";
    public const string GameMsg_ShowHomeVisitor = "GameMsg_ShowHomeVisitor";
    public const string GameMsg_ShowModuleUnLock = "GameMsg_ShowModuleUnLock";
    public const string GameMsg_ShowToast = "GameMsg_ShowToast";
    public const string LevelMsg_FunctionStateTipNum = "LevelMsg_FunctionStateTipNum";
    public const string LevelMsg_FunctionStateTipReddotMsg = "LevelMsg_FunctionStateTipReddotMsg";
    /// <summary>
    /// The value has a dot after NewPerkPanel.
    /// </summary>
    public const string NewPerkPanel_PerkCanGetBroadcast = "NewPerkPanel.PerkCanGetBroadcast";
    /// <summary>
    /// The first part is a small "ui" followed by a dot, not the "UI_" of the buff events.
    /// </summary>
    public const string ui_OnUIParticleStopped = "ui.OnUIParticleStopped";

    // Friends, guild, mail and chat
    public const string AddFriends = "AddFriends";
    public const string GetCurrentFriendsNum = "GetCurrentFriendsNum";
    public const string LevelMsg_OnRefreshFriendsList = "LevelMsg_OnRefreshFriendsList";
    public const string LevelMsg_OnUpdateFriendsListMaxLength = "LevelMsg_OnUpdateFriendsListMaxLength";
    public const string LevelMsg_OnSearchFriend = "LevelMsg_OnSearchFriend";
    public const string LevelMsg_OnSearchPersonInfo = "LevelMsg_OnSearchPersonInfo";
    public const string LevelMsg_OnDungeonChatPerson = "LevelMsg_OnDungeonChatPerson";
    public const string LevelMsg_OnSendApplicationRsp = "LevelMsg_OnSendApplicationRsp";
    public const string LevelMsg_OnApplicationNotify = "LevelMsg_OnApplicationNotify";
    public const string LevelMsg_OnDeleteApplication = "LevelMsg_OnDeleteApplication";
    public const string LevelMsg_OnChangeGuildInfo = "LevelMsg_OnChangeGuildInfo";
    public const string MailMsg_Refresh_Msg = "MailMsg_Refresh_Msg";
    public const string MailMsg_Exist_NoRead = "MailMsg_Exist_NoRead";
    public const string LevelMsg_NewChatMessage = "LevelMsg_NewChatMessage";
    /// <summary>
    /// Team messages have their own name, so a listener of LevelMsg_NewChatMessage isn't called
    /// when this is raised.
    /// </summary>
    public const string LevelMsg_NewTeamChatMessage = "LevelMsg_NewTeamChatMessage";
    public const string LevelMsg_NewChatTarget = "LevelMsg_NewChatTarget";
    public const string LevelMsg_RemoveChatTarget = "LevelMsg_RemoveChatTarget";
    public const string LevelMsg_ChannelChangeMessage = "LevelMsg_ChannelChangeMessage";
    public const string LevelMsg_ShowChatMessageNum = "LevelMsg_ShowChatMessageNum";
    public const string LevelMsg_RefreshMessageList = "LevelMsg_RefreshMessageList";
    public const string LevelMsg_OnChatTalkTime = "LevelMsg_OnChatTalkTime";
    public const string LevelMsg_OnTopMessage = "LevelMsg_OnTopMessage";
    public const string OnJoinRoomCompleteNotify = "OnJoinRoomCompleteNotify";
    public const string OnRefreshMemberInfoNotify = "OnRefreshMemberInfoNotify";
    public const string OnMessagePanelLogNotify = "OnMessagePanelLogNotify";
    /// <summary>
    /// Messag lacks its last e here and in OnMessagDownloadEndNotify, but not in the other names
    /// around them.
    /// </summary>
    public const string OnMessagErrorNotify = "OnMessagErrorNotify";
    public const string OnMessageResultNotify = "OnMessageResultNotify";
    public const string OnMessageGetLengthNotify = "OnMessageGetLengthNotify";
    public const string OnMessagDownloadEndNotify = "OnMessagDownloadEndNotify";
    public const string OnMessagePlayingNotify = "OnMessagePlayingNotify";
    public const string OnMessagePlayEndNotify = "OnMessagePlayEndNotify";

    // Roguelike dungeon
    public const string Roguelike_On_Room_Enter = "Roguelike_On_Room_Enter";
    public const string Roguelike_Aim_Changed = "Roguelike_Aim_Changed";
    public const string Roguelike_On_Door_Open = "Roguelike_On_Door_Open";
    public const string Roguelike_On_Door_Close = "Roguelike_On_Door_Close";
    public const string Roguelike_On_Door_Enter = "Roguelike_On_Door_Enter";
    /// <summary>
    /// OnLevelClear and GoNextLevel are written without underscores between the words, unlike the
    /// room and door events above.
    /// </summary>
    public const string Roguelike_OnLevelClear = "Roguelike_OnLevelClear";
    public const string Roguelike_GoNextLevel = "Roguelike_GoNextLevel";
    public const string Roguelike_Full_Tips = "Roguelike_Full_Tips";
    public const string Roguelike_Shop_Changed = "Roguelike_Shop_Changed";
    /// <summary>
    /// Checkd is the spelling of the value as well.
    /// </summary>
    public const string Roguelike_Shop_Checkd = "Roguelike_Shop_Checkd";

    // Platform services
    public const string Close_QuestionNaire = "Close_QuestionNaire";
    public const string BeginSharePhoto = "BeginSharePhoto";
    /// <summary>
    /// The names from here to the end are in capitals only, and each value equals its constant's
    /// name. The same words in small letters wouldn't match.
    /// </summary>
    public const string KELB_NOTICEDATA_BACK = "KELB_NOTICEDATA_BACK";
    public const string OZRI_COMPLIANCE_SET_USER_PROFILE = "OZRI_COMPLIANCE_SET_USER_PROFILE";
    public const string OZRI_COMPLIANCE_QUERY_USER_STATUS = "OZRI_COMPLIANCE_QUERY_USER_STATUS";
    public const string OZRI_COMPLIANCE_SET_ADULTHOOD = "OZRI_COMPLIANCE_SET_ADULTHOOD";
    public const string OZRI_COMPLIANCE_SET_EU_AGREE_STATUS = "OZRI_COMPLIANCE_SET_EU_AGREE_STATUS";
    public const string OZRI_COMPLIANCE_SEND_EMAIL = "OZRI_COMPLIANCE_SEND_EMAIL";
    public const string OZRI_COMPLIANCE_COMMIT_BIRTHDAY = "OZRI_COMPLIANCE_COMMIT_BIRTHDAY";
    public const string OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS = "OZRI_COMPLIANCE_SET_PARENT_CERTIFICATE_STATUS";
}
