using Tovrin;

namespace Game;

public static partial class GameEvents
{
    /// <summary>Carries the id of the tracked quest, or -1.</summary>
    public static readonly GameEvent<int> TaskWnd_OnTaskRefreshed = new(GameMessage.TaskWnd_OnTaskRefreshed);
    public static readonly GameEvent MainWnd_OnTaskRefreshed = new(GameMessage.MainWnd_OnTaskRefreshed);
    public static readonly GameEvent PublishTaskChangeMsg = new(GameMessage.PublishTaskChangeMsg);
    public static readonly GameEvent<TaskTimer> TaskModel_OnTaskAddTimer = new(GameMessage.TaskModel_OnTaskAddTimer);
    public static readonly GameEvent TaskModel_OnTaskRemoveTimer = new(GameMessage.TaskModel_OnTaskRemoveTimer);
    /// <summary>Carries the id of a new quest, whose entry in the list of quests gets a red dot.</summary>
    public static readonly GameEvent<int> TaskModel_UpdateRedDotState = new(GameMessage.TaskModel_UpdateRedDotState);
    /// <summary>A quest was accepted or finished. Carries the quest's id.</summary>
    public static readonly GameEvent<int> GetTaskGuideID = new(GameMessage.GetTaskGuideID);
    /// <summary>Raised right before <see cref="GetTaskGuideID"/>. Carries the quest's <see cref="TaskState"/>.</summary>
    public static readonly GameEvent<int> GetTaskGuideIDStatus = new(GameMessage.GetTaskGuideIDStatus);
    public static readonly GameEvent UpdateExitBtn = new(GameMessage.UpdateExitBtn);
    public static readonly GameEvent<TaskItem> LevelMsg_NPCGracesTask = new(GameMessage.LevelMsg_NPCGracesTask);
    public static readonly GameEvent<TaskReward> TaskEvent_TaskAccept_Tips = new(GameMessage.TaskEvent_TaskAccept_Tips);
    public static readonly GameEvent<TaskReward> TaskEvent_TaskComplete_Tips = new(GameMessage.TaskEvent_TaskComplete_Tips);
    public static readonly GameEvent TaskEvent_QuitWorldByTaskEvent = new(GameMessage.TaskEvent_QuitWorldByTaskEvent);
    public static readonly GameEvent<string> TaskEvent_PlayCG = new(GameMessage.TaskEvent_PlayCG);
    public static readonly GameEvent<int> TaskEvent_ChapterSettlement = new(GameMessage.TaskEvent_ChapterSettlement);
    public static readonly GameEvent<PlayCGState> GameMsgPlayCGStateEvent = new(GameMessage.GameMsgPlayCGStateEvent);
    public static readonly GameEvent<string> GameMsgPlayCGEnd = new(GameMessage.GameMsgPlayCGEnd);
    /// <summary>A video has ended. Carries whether its callback is from C#, not from a script.</summary>
    public static readonly GameEvent<bool> GameMsgPlayCGEndRefreshUI = new(GameMessage.GameMsgPlayCGEndRefreshUI);
    public static readonly GameEvent GameMsgHomeLevelUp = new(GameMessage.GameMsgHomeLevelUp);
    public static readonly GameEvent GameMsgHomeLevelUpEnd = new(GameMessage.GameMsgHomeLevelUpEnd);
    public static readonly GameEvent<FirstGetItemStruct> EventQueue_NewFirstGetItem = new(GameMessage.EventQueue_NewFirstGetItem);
    public static readonly GameEvent EventQueue_EndFirstGetItem = new(GameMessage.EventQueue_EndFirstGetItem);
    public static readonly GameEvent<List<TriggerEvent>> Trigger_Event_Enter = new(GameMessage.Trigger_Event_Enter);
    public static readonly GameEvent<List<TriggerEvent>> Trigger_Event_Exit = new(GameMessage.Trigger_Event_Exit);
    /// <summary>The player has entered one of the server's trigger areas (true) or left it (false).</summary>
    public static readonly GameEvent<bool> LevelMsg_EnterTriggerDynamic = new(GameMessage.LevelMsg_EnterTriggerDynamic);
    public static readonly GameEvent<BGuideStepUI> BGuide_Msg_UI_DoStepAction = new(GameMessage.BGuide_Msg_UI_DoStepAction);
    public static readonly GameEvent<BGuideStepCamera> BGuide_Msg_Camera_DoStepAction = new(GameMessage.BGuide_Msg_Camera_DoStepAction);
    public static readonly GameEvent<int> BGuide_Msg_CompeleteStepAction = new(GameMessage.BGuide_Msg_CompeleteStepAction);
    public static readonly GameEvent<object?> GuideShow = new(GameMessage.GuideShow);
    public static readonly GameEvent<int> Story_Msg_Start_Rsp = new(GameMessage.Story_Msg_Start_Rsp);
    public static readonly GameEvent<int> Story_Msg_End_Rsp = new(GameMessage.Story_Msg_End_Rsp);
    public static readonly GameEvent Story_Msg_Skip_Story_Req = new(GameMessage.Story_Msg_Skip_Story_Req);
    public static readonly GameEvent<StoryUIFuncData> Story_Msg_UI_Function = new(GameMessage.Story_Msg_UI_Function);
    public static readonly GameEvent Story_Msg_UI_Reset = new(GameMessage.Story_Msg_UI_Reset);
    public static readonly GameEvent System_unLock_All_Module = new(GameMessage.System_unLock_All_Module);
    public static readonly GameEvent System_unLock_Module_Check = new(GameMessage.System_unLock_Module_Check);
    public static readonly GameEvent<int> System_unLock_Module_Step_UnLock_First =
        new(GameMessage.System_unLock_Module_Step_UnLock_First);
    public static readonly GameEvent<int> System_unLock_Module_Step_UnLock_UI =
        new(GameMessage.System_unLock_Module_Step_UnLock_UI);
    public static readonly GameEvent<int> System_unLock_Module_Step_Guide = new(GameMessage.System_unLock_Module_Step_Guide);
    public static readonly GameEvent<int> System_unLock_Module_Step_Guide_End =
        new(GameMessage.System_unLock_Module_Step_Guide_End);
    public static readonly GameEvent<int> System_unLock_Module_Step_End = new(GameMessage.System_unLock_Module_Step_End);
    public static readonly GameEvent<int> NewPerkPanel_PerkCanGetBroadcast = new(GameMessage.NewPerkPanel_PerkCanGetBroadcast);
    public static readonly GameEvent NPC_On_NPC_Created = new(GameMessage.NPC_On_NPC_Created);
    public static readonly GameEvent<NPCPop> NpcPop_NPC_Pop_Update = new(GameMessage.NpcPop_NPC_Pop_Update);
    public static readonly GameEvent<uint> NpcPop_Npc_Pop_Remove = new(GameMessage.NpcPop_Npc_Pop_Remove);
    public static readonly GameEvent NPCPop_NPC_Pop_TaskCheck = new(GameMessage.NPCPop_NPC_Pop_TaskCheck);
    public static readonly GameEvent<TalkInfo> MainWnd_AddOneTalkWithPare = new(GameMessage.MainWnd_AddOneTalkWithPare);
    /// <summary>Removes the speech bubble of the unit with this id.</summary>
    public static readonly GameEvent<int> MainWnd_stop_talk_by_id = new(GameMessage.MainWnd_stop_talk_by_id);
    public static readonly GameEvent<NPCChatContent> LevelMsg_NPCTalkMsg = new(GameMessage.LevelMsg_NPCTalkMsg);
    public static readonly GameEvent<NpcTalkState> FUIMsg_NPC_Talking_State_Change =
        new(GameMessage.FUIMsg_NPC_Talking_State_Change);
    public static readonly GameEvent FUIMsg_PlayerClickWnd_GoNextTalk = new(GameMessage.FUIMsg_PlayerClickWnd_GoNextTalk);
    public static readonly GameEvent<Server_Click_Npc_Rsp> FUIMsg_CommonSubmitWnd_NPCSubmitTask =
        new(GameMessage.FUIMsg_CommonSubmitWnd_NPCSubmitTask);
    public static readonly GameEvent<Server_Click_Npc_Rsp> FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk =
        new(GameMessage.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk);
}
