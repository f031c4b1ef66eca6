using Tovrin;

namespace Game;

/// <summary>
/// The player's conversation with an NPC. The server chooses the first line, and an action for the end of the conversation, such as
/// handing in a quest. After the last line, the client requests this action.
/// </summary>
[ForScripts]
public sealed class NpcTalk
{
    const string Voice = "talk";
    const string PlayerSpeaks = "dial_loop";
    const string NpcSpeaks = "talk_loop";

    /// <summary>The quest's autosubmit value if the player must confirm handing it in.</summary>
    const int ConfirmedByPlayer = 2;

    readonly NPCComponent parent;

    /// <summary>The server's response for the current conversation. Its DialogId is the next line.</summary>
    Server_Click_Npc_Rsp? clickNpcRsp;

    /// <summary>The unit that plays the speaking animation.</summary>
    UnitBase? roleTalk;

    int speaker;
    bool talking;

    public NpcTalk(NPCComponent parent)
    {
        this.parent = parent;
        GameEvents.OutUnitTriggerRange.Add(OnLevelUnit);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Add(GoNextTalk);
        GameEvents.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk.Add(OnSubmitTalk);
        GNetManager.Instance.AddNetMsgReceiver((uint)ServerMessageID.ServerClickNpcRsp, OnClickNpc);
    }

    /// <summary>What a conversation is for.</summary>
    [ForScripts]
    public enum NPC_FUNCTION_TYPE
    {
        INVALID,
        TRIGGER,
        FIRSTDLG,
        SUBMIT,
        PUBLISH,
        PROCESSION,
        SHOP,
        DEFAULTDLG,
    }

    public bool TalkingState
    {
        get => talking;
        private set
        {
            if (talking == value)
                return;
            talking = value;
            GameEvents.FUIMsg_NPC_Talking_State_Change.Raise(new NpcTalkState(parent.npcObjId, value));
        }
    }

    public void Destroy()
    {
        GameEvents.OutUnitTriggerRange.Remove(OnLevelUnit);
        GameEvents.FUIMsg_PlayerClickWnd_GoNextTalk.Remove(GoNextTalk);
        GameEvents.FUIMsg_CommonSubmitWnd_NPCSubmitTaskTalk.Remove(OnSubmitTalk);
        GNetManager.Instance.RemoveNetMsgReceiver((uint)ServerMessageID.ServerClickNpcRsp, OnClickNpc);
        End();
    }

    void OnClickNpc(GEvent e)
    {
        var response = (Server_Click_Npc_Rsp)e.Data!;
        if (response.NpcObjId != parent.npcObjId || TalkingState)
            return;
        clickNpcRsp = response.Clone();
        if (response.DialogId == 0)
        {
            NpcFunctionRequest();
        }
        else if (response.Type == (int)NPC_FUNCTION_TYPE.SUBMIT
            && GameApp.Instance.TaskManager.ActiveDict.GetValueOrDefault(response.Id) is { autosubmit: ConfirmedByPlayer })
        {
            GameApp.Instance.FairyManager.uiMgr?.OpenWindow("CommonSubmitWnd", withAnim: true);
            GameEvents.FUIMsg_CommonSubmitWnd_NPCSubmitTask.Raise(clickNpcRsp);
        }
        else
        {
            TalkingState = true;
            ShowLine();
        }
    }

    void OnSubmitTalk(Server_Click_Npc_Rsp response)
    {
        if (clickNpcRsp?.NpcObjId != response.NpcObjId)
            return;
        TalkingState = true;
        ShowLine();
    }

    /// <summary>The player has clicked to see the next line.</summary>
    void GoNextTalk()
    {
        if (!TalkingState)
            return;
        StopTalk();
        ShowLine();
    }

    /// <summary>The player has walked away from a unit. If it is this NPC, the conversation ends without its action.</summary>
    void OnLevelUnit(UnitBase unit)
    {
        if (unit.Alive && unit.Data.UserObjId == parent.npcObjId && TalkingState)
            End();
    }

    void ShowLine()
    {
        var response = clickNpcRsp!;
        if (DBManager.Getinstance().GetResnpctalk(response.DialogId) is not { } line)
        {
            NpcFunctionRequest();
            End();
            return;
        }
        bool byPlayer = line.Talker != 0;
        var units = GameApp.Instance.UnitManager;
        speaker = byPlayer ? (int)units.UserObjId : response.NpcObjId;
        string text = LanguageManager.Instance.GetText(line.TalkTextID);
        var talk = new TalkInfo(speaker, text, line.Duration < 1000 ? TalkInfo.TimeFor(text) : line.Duration / 1000);
        GameEvents.MainWnd_AddOneTalkWithPare.Raise(talk);
        if (!byPlayer)
            GameEvents.LevelMsg_NPCTalkMsg.Raise(
                new NPCChatContent(parent.npcConfigId, line.TalkTextID, parent.UnitBase?.Data?.Name ?? ""));
        AnimateSpeaker(units.GetUnitByObjId((uint)speaker), byPlayer);
        response.DialogId = line.NextID;
        XTimerManager.Instance.AddTimer(this, ShowLine, talk.duration);
    }

    /// <summary>Only the unit that speaks plays the speaking animation.</summary>
    void AnimateSpeaker(UnitBase? unit, bool byPlayer)
    {
        if (unit == roleTalk)
            return;
        StopAnimation();
        roleTalk = unit;
        if (unit is not { Alive: true })
            return;
        unit.PlayAnimation(byPlayer ? PlayerSpeaks : NpcSpeaks, loop: true);
        if (!byPlayer && VoiceOf(unit) is { } voice)
            SoundManager.Instance.PlaySound(voice, unit.Skin.PrefabRootObj, volume: 1);
    }

    void StopAnimation()
    {
        if (roleTalk is { Alive: true })
        {
            // The speaker may have walked away, or do something else.
            if (roleTalk.Skin.WexaAnimRender?.AnimName is PlayerSpeaks or NpcSpeaks)
                roleTalk.DoIdleAction();
            if (VoiceOf(roleTalk) is { } voice)
                SoundManager.Instance.StopSound(voice, roleTalk.Skin.PrefabRootObj, Engine.Audio.StopMode.AllowFadeout);
        }
        roleTalk = null;
    }

    /// <summary>Requests what the conversation was for, such as handing in a quest.</summary>
    void NpcFunctionRequest()
    {
        const int talkFinished = 1;
        if (clickNpcRsp is { } response)
            GNetUtil.SendNetMessage(
                new Client_Click_Entry_Req { NpcObjId = response.NpcObjId, Type = response.Type, Id = response.Id, Ret = talkFinished },
                GGameTcpConnect.Name);
    }

    void StopTalk()
    {
        XTimerManager.Instance.Clear(this);
        GameEvents.MainWnd_stop_talk_by_id.Raise(speaker);
        StopAnimation();
    }

    void End()
    {
        if (TalkingState)
            StopTalk();
        clickNpcRsp = null;
        TalkingState = false;
    }

    static string? VoiceOf(UnitBase unit) => DBManager.Getinstance().GetResnpc_animonsterfigList().GetSound(unit.Data!.Prefab, Voice);
}

/// <summary>Whether the player is talking to the NPC.</summary>
[ForScripts]
public sealed record NpcTalkState(uint npcObjId, bool talking);

/// <summary>What an NPC has said, for the chat log.</summary>
/// <param name="contentID">The text's id.</param>
[ForScripts]
public sealed record NPCChatContent(int npcScriptID, int contentID, string npcName);
