using Tovrin;

namespace Game;

public static partial class GameEvents
{
    /// <summary>The player's quests have changed. Carries the id of the tracked quest, or -1.</summary>
    public static readonly GameEvent<int> TaskWnd_OnTaskRefreshed = new(GameMessage.TaskWnd_OnTaskRefreshed);
    /// <summary>The player's quests were cleared.</summary>
    public static readonly GameEvent MainWnd_OnTaskRefreshed = new(GameMessage.MainWnd_OnTaskRefreshed);
    /// <summary>An NPC at home offers a quest.</summary>
    public static readonly GameEvent PublishTaskChangeMsg = new(GameMessage.PublishTaskChangeMsg);
    /// <summary>The player has accepted a quest with a time limit.</summary>
    public static readonly GameEvent<TaskTimer> TaskModel_OnTaskAddTimer = new(GameMessage.TaskModel_OnTaskAddTimer);
    /// <summary>All time limits were removed, together with the player's quests.</summary>
    public static readonly GameEvent TaskModel_OnTaskRemoveTimer = new(GameMessage.TaskModel_OnTaskRemoveTimer);
    /// <summary>A quest has failed or was finished. Carries the quest's id.</summary>
    public static readonly GameEvent<int> TaskModel_UpdateRedDotState = new(GameMessage.TaskModel_UpdateRedDotState);
    /// <summary>A quest was accepted or finished. Carries the quest's id.</summary>
    public static readonly GameEvent<int> GetTaskGuideID = new(GameMessage.GetTaskGuideID);
    /// <summary>Raised right before <see cref="GetTaskGuideID"/>. Carries the quest's <see cref="TaskState"/>.</summary>
    public static readonly GameEvent<int> GetTaskGuideIDStatus = new(GameMessage.GetTaskGuideIDStatus);
    /// <summary>The player may leave the first world from now on.</summary>
    public static readonly GameEvent UpdateExitBtn = new(GameMessage.UpdateExitBtn);
    /// <summary>The player has made progress with a quest that wins an NPC's favour.</summary>
    public static readonly GameEvent<TaskItem> LevelMsg_NPCGracesTask = new(GameMessage.LevelMsg_NPCGracesTask);
    /// <summary>Shows a tip for an accepted quest.</summary>
    public static readonly GameEvent<TaskReward> TaskEvent_TaskAccept_Tips = new(GameMessage.TaskEvent_TaskAccept_Tips);
    /// <summary>Shows a tip for a finished quest.</summary>
    public static readonly GameEvent<TaskReward> TaskEvent_TaskComplete_Tips = new(GameMessage.TaskEvent_TaskComplete_Tips);
    /// <summary>A quest ends the visit to a personal world.</summary>
    public static readonly GameEvent TaskEvent_QuitWorldByTaskEvent = new(GameMessage.TaskEvent_QuitWorldByTaskEvent);
    /// <summary>Plays a video. Carries its name.</summary>
    public static readonly GameEvent<string> TaskEvent_PlayCG = new(GameMessage.TaskEvent_PlayCG);
    /// <summary>Shows the results of a chapter. Carries the chapter's id.</summary>
    public static readonly GameEvent<int> TaskEvent_ChapterSettlement = new(GameMessage.TaskEvent_ChapterSettlement);
    /// <summary>Raised by scripts that play a video, when its state has changed.</summary>
    public static readonly GameEvent<PlayCGState> GameMsgPlayCGStateEvent = new(GameMessage.GameMsgPlayCGStateEvent);
    /// <summary>Raised by scripts when a video has ended. Carries its name or path.</summary>
    public static readonly GameEvent<string> GameMsgPlayCGEnd = new(GameMessage.GameMsgPlayCGEnd);
    /// <summary>A video has ended. Carries whether its callback is from C#, not from a script.</summary>
    public static readonly GameEvent<bool> GameMsgPlayCGEndRefreshUI = new(GameMessage.GameMsgPlayCGEndRefreshUI);
    /// <summary>Shows that the home has reached a new level.</summary>
    public static readonly GameEvent GameMsgHomeLevelUp = new(GameMessage.GameMsgHomeLevelUp);
    /// <summary>Raised by scripts when the player has seen the home's new level.</summary>
    public static readonly GameEvent GameMsgHomeLevelUpEnd = new(GameMessage.GameMsgHomeLevelUpEnd);
    /// <summary>Shows an item that the player has received for the first time.</summary>
    public static readonly GameEvent<FirstGetItemStruct> EventQueue_NewFirstGetItem = new(GameMessage.EventQueue_NewFirstGetItem);
    /// <summary>Raised by scripts when the player has seen the new item.</summary>
    public static readonly GameEvent EventQueue_EndFirstGetItem = new(GameMessage.EventQueue_EndFirstGetItem);
    /// <summary>The player, or the required units, have entered an area where quests are accepted or handed in.</summary>
    public static readonly GameEvent<List<TriggerEvent>> Trigger_Event_Enter = new(GameMessage.Trigger_Event_Enter);
    /// <summary>The player, or some of the required units, have left such an area.</summary>
    public static readonly GameEvent<List<TriggerEvent>> Trigger_Event_Exit = new(GameMessage.Trigger_Event_Exit);
    /// <summary>The player has entered one of the server's trigger areas (true) or left it (false).</summary>
    public static readonly GameEvent<bool> LevelMsg_EnterTriggerDynamic = new(GameMessage.LevelMsg_EnterTriggerDynamic);
    /// <summary>Highlights a part of a window for a lesson.</summary>
    public static readonly GameEvent<BGuideStepUI> BGuide_Msg_UI_DoStepAction = new(GameMessage.BGuide_Msg_UI_DoStepAction);
    /// <summary>Moves the camera for a lesson.</summary>
    public static readonly GameEvent<BGuideStepCamera> BGuide_Msg_Camera_DoStepAction = new(GameMessage.BGuide_Msg_Camera_DoStepAction);
    /// <summary>A step of a lesson has ended. Carries the step's id.</summary>
    public static readonly GameEvent<int> BGuide_Msg_CompeleteStepAction = new(GameMessage.BGuide_Msg_CompeleteStepAction);
    /// <summary>Carries what the guide window should show, such as a row of Resguidewindow.</summary>
    public static readonly GameEvent<object?> GuideShow = new(GameMessage.GuideShow);
    /// <summary>A story has started. Carries its id.</summary>
    public static readonly GameEvent<int> Story_Msg_Start_Rsp = new(GameMessage.Story_Msg_Start_Rsp);
    /// <summary>A story has ended. Carries its id.</summary>
    public static readonly GameEvent<int> Story_Msg_End_Rsp = new(GameMessage.Story_Msg_End_Rsp);
    /// <summary>Skips the current story.</summary>
    public static readonly GameEvent Story_Msg_Skip_Story_Req = new(GameMessage.Story_Msg_Skip_Story_Req);
    /// <summary>Shows an effect of the story window, such as black bars.</summary>
    public static readonly GameEvent<StoryUIFuncData> Story_Msg_UI_Function = new(GameMessage.Story_Msg_UI_Function);
    /// <summary>Reverts all effects of the story window.</summary>
    public static readonly GameEvent Story_Msg_UI_Reset = new(GameMessage.Story_Msg_UI_Reset);
    /// <summary>Unlocks all features.</summary>
    public static readonly GameEvent System_unLock_All_Module = new(GameMessage.System_unLock_All_Module);
    /// <summary>Checks whether the player can use more features now.</summary>
    public static readonly GameEvent System_unLock_Module_Check = new(GameMessage.System_unLock_Module_Check);
    /// <summary>The introduction of a new feature starts. Carries the feature's id, like the next four events.</summary>
    public static readonly GameEvent<int> System_unLock_Module_Step_UnLock_First =
        new(GameMessage.System_unLock_Module_Step_UnLock_First);
    /// <summary>The feature is unlocked, so windows should show its button.</summary>
    public static readonly GameEvent<int> System_unLock_Module_Step_UnLock_UI =
        new(GameMessage.System_unLock_Module_Step_UnLock_UI);
    /// <summary>Scripts should introduce the feature to the player.</summary>
    public static readonly GameEvent<int> System_unLock_Module_Step_Guide = new(GameMessage.System_unLock_Module_Step_Guide);
    /// <summary>Raised by scripts when the player has seen the introduction.</summary>
    public static readonly GameEvent<int> System_unLock_Module_Step_Guide_End =
        new(GameMessage.System_unLock_Module_Step_Guide_End);
    /// <summary>The introduction has ended.</summary>
    public static readonly GameEvent<int> System_unLock_Module_Step_End = new(GameMessage.System_unLock_Module_Step_End);
    /// <summary>The player can collect a gift. Carries the id of the message about it.</summary>
    public static readonly GameEvent<int> NewPerkPanel_PerkCanGetBroadcast = new(GameMessage.NewPerkPanel_PerkCanGetBroadcast);
    /// <summary>The list of this world's NPCs has changed.</summary>
    public static readonly GameEvent NPC_On_NPC_Created = new(GameMessage.NPC_On_NPC_Created);
    /// <summary>The icon above an NPC has changed.</summary>
    public static readonly GameEvent<NPCPop> NpcPop_NPC_Pop_Update = new(GameMessage.NpcPop_NPC_Pop_Update);
    /// <summary>Removes the icon above the NPC with this unit id.</summary>
    public static readonly GameEvent<uint> NpcPop_Npc_Pop_Remove = new(GameMessage.NpcPop_Npc_Pop_Remove);
    /// <summary>Shows the icons above all NPCs again.</summary>
    public static readonly GameEvent NPCPop_NPC_Pop_TaskCheck = new(GameMessage.NPCPop_NPC_Pop_TaskCheck);
    /// <summary>Shows a speech bubble.</summary>
    public static readonly GameEvent<TalkInfo> MainWnd_AddOneTalkWithPare = new(GameMessage.MainWnd_AddOneTalkWithPare);
    /// <summary>Removes the speech bubble of the unit with this id.</summary>
    public static readonly GameEvent<int> MainWnd_stop_talk_by_id = new(GameMessage.MainWnd_stop_talk_by_id);
    /// <summary>An NPC has said something to the player.</summary>
    public static readonly GameEvent<NPCChatContent> LevelMsg_NPCTalkMsg = new(GameMessage.LevelMsg_NPCTalkMsg);
    /// <summary>The player has started or ended a conversation with an NPC.</summary>
    public static readonly GameEvent<NpcTalkState> FUIMsg_NPC_Talking_State_Change =
        new(GameMessage.FUIMsg_NPC_Talking_State_Change);
    /// <summary>The player has clicked to see the next line of a conversation.</summary>
    public static readonly GameEvent FUIMsg_PlayerClickWnd_GoNextTalk = new(GameMessage.FUIMsg_PlayerClickWnd_GoNextTalk);
    /// <summary>Asks the player whether to hand in a quest.</summary>
    public static readonly GameEvent<Server_Click_Npc_Rsp> FUIMsg_CommonSubmitWnd_NPCSubmitTask =
        new(GameMessage.FUIMsg_CommonSubmitWnd_NPCSubmitTask);
    /// <summary>The player wants to hand in the quest.</summary>
    public static readonly GameEvent<Server_Click_Npc_Rsp> FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk =
        new(GameMessage.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk);
}
