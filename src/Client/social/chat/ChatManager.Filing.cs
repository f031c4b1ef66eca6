using System.Globalization;
using chat.client;
using Engine;
using Tovrin;

namespace Game;

// Sorts received and sent lines into channels and private chats.
public sealed partial class ChatManager
{
    // The service itself can only write in channels of these types.
    const uint FirstServiceChannel = 17;
    const uint LastServiceChannel = 32;

    /// <summary>The type of system messages that show the platform's notices.</summary>
    const int Notice = 13;

    /// <summary>Converts the service's channel number to the game's channel type. Most types have several numbers.</summary>
    public static ChatChannelType JudgeMessageChannelType(BaseChatMsg target) => !target.IsChannel
        ? ChatChannelType.Private
        : target.ChannelType switch
        {
            >= 1 and <= 4 => ChatChannelType.Current,
            >= 5 and <= 8 => ChatChannelType.Union,
            9 or 10 => ChatChannelType.Team,
            65 => ChatChannelType.World,
            66 => ChatChannelType.Recruit,
            _ => ChatChannelType.None,
        };

    /// <summary>The service puts a # before character ids.</summary>
    public static string GetChatUserID(string roleId) => roleId.Length == 0 ? roleId : "#" + roleId;

    public static string ResolvinChatUserID(string user) => user.StartsWith('#') ? user[1..] : user;

    /// <summary>Adds a message from the game itself.</summary>
    /// <param name="target">By default, the system channel.</param>
    public void AddSystemMessage(
        int type, int para, int value, string extra = "", BaseChatMsg? target = null, string extra2 = "", bool toMini = true)
    {
        target ??= GetBaseChatMsgFromType(ChatChannelType.System);
        if (target == null)
            return;
        var line = new ChatMsg
        {
            ContentType = ChatContentType.SYSTEM, DisplayName = target.DisplayName, Type = target.Type, IsChannel = true,
            SystemContent = new ChatSystemMessage(type, para, value, extra, extra2), CreateTime = Now,
        };
        AddLine(line);
        if (toMini)
            AddMainMiniChatMsg(line);
        GameApp.Instance.EventManager.DispatchQueueEvent(EventQueueName.EventNodeChatToast, IsSelected(line));
    }

    /// <summary>Adds the platform's notices to a new channel.</summary>
    void AddNotices(BaseChatMsg channel)
    {
        foreach (string title in NoticeTitles())
            AddSystemMessage(Notice, para: 0, value: 0, title, channel, toMini: false);
    }

    /// <summary>After a change of language, the platform sends its notices again.</summary>
    void TranslateNotices()
    {
        foreach (var lines in ChatMsgs.Values)
        {
            foreach (var (line, title) in lines.Where(static line => line.SystemContent?.Type == Notice).Zip(NoticeTitles()))
                line.SystemContent = line.SystemContent! with { Extra = title };
        }
        GameEvents.LevelMsg_RefreshMessageList.Raise();
    }

    static IEnumerable<string> NoticeTitles() => PlatformManager.Instance.LoadNoticeData(NoticeType.commonNotice)
        .Select(static notice => notice.contentInfos is [{ title: { } title }, ..] ? title : null).OfType<string>();

    /// <summary>Adds what an NPC near the player has said.</summary>
    public void AddNpcMessage(NPCChatContent message)
    {
        var nearbyChannel = GetBaseChatMsgFromType(ChatChannelType.Current)!;
        var line = new ChatMsg
        {
            ContentType = ChatContentType.NPC, NpcChatMsg = message, FromUserName = message.npcName,
            IsChannel = true, DisplayName = nearbyChannel.DisplayName, Type = nearbyChannel.Type, CreateTime = Now,
        };
        AddLine(line);
        AddMainMiniChatMsg(line);
        GameEvents.LevelMsg_NewChatMessage.Raise(IsSelected(line));
    }

    /// <summary>Adds the questions that the player can ask an NPC.</summary>
    /// <param name="questionLine">Any line of the chat with the NPC.</param>
    public void AddNpcQuestionMessage(ChatMsg questionLine)
    {
        AddLine(new ChatMsg
        {
            ContentType = ChatContentType.NPC_QUESTION, NpcQuestionPage = 1, Type = ChatChannelType.Private,
            DisplayName = questionLine.DisplayName, CreateTime = Now,
        });
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    /// <summary>The NPC whose chat is selected, if any.</summary>
    BaseChatMsg? SelectedNpc => CurrentNpcBaseMsg ?? (CurrentBaseMsg?.Type == ChatChannelType.Private ? CurrentBaseMsg : null);

    /// <summary>Adds what the player has written to the selected NPC. The chat service doesn't get it.</summary>
    public void AddMessageToNpc(string text)
    {
        if (SelectedNpc is { } npc)
            AddLine(GetSendMessage(npc, text, ChatContentType.TEXT));
    }

    /// <summary>Adds a line to the chat with the selected NPC.</summary>
    public void AddNpcAnswerMessage(string text)
    {
        if (SelectedNpc is not { } partner)
            return;
        AddLine(new ChatMsg
        {
            ContentType = ChatContentType.NPC_ANSWER, Content = text, Type = ChatChannelType.Private, DisplayName = partner.DisplayName, FromUserID = partner.FromUserID,
            FromUserName = partner.FromUserName, CreateTime = Now,
        });
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    /// <summary>Shows a message in the small chat without saving it, for example that a friend has come online.</summary>
    internal void ShowInMiniChat(string text)
    {
        AddMainMiniChatMsg(new ChatMsg { Content = text, MsgType = ChatMsgType.SYSTEM });
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    static ulong Now => (ulong)XTimerManager.Instance.NowUtc;

    void OnMsgInfo(MsgInfo line)
    {
        bool isFromService = line.ToType is >= FirstServiceChannel and <= LastServiceChannel && line.Data.MsgType == MsgType.KMsgTypeRoot;
        NewMessage([Read(line.Data, line.ToType, line.ToId, isFromService ? ChatMsgType.SYSTEM : ChatMsgType.NORMAL)]);
    }

    void OnMsgInfoList(MsgInfoList list)
    {
        var origin = service.Messages.IsReconnect ? ChatMsgType.RECONNECT : ChatMsgType.OFFLINE;
        NewMessage([.. list.DataList.Select(line => Read(line, list.ToType, list.ToId, origin))]);
    }

    /// <summary>Handles the requested lines of a chat: the latest, some of which may be known, or those before the known lines.</summary>
    void OnMsgHistory(MsgHistoryRsp list)
    {
        var target = list.ToType == 0
            ? BuildFriendsChannel(ResolvinChatUserID(list.CidUid), name: "")
            : BaseMsgs.Find(channel => channel.IsChannel && channel.DisplayName == list.CidUid);
        if (target == null)
            return; // The player has left the channel in the meantime.
        target.HasHistory = true;
        var lines = LinesOf(target);
        bool isEarlier = lines.Find(static line => line.Mid > 0) is { } first && list.DataList.All(line => line.Mid < first.Mid);
        if (!isEarlier && lines.FindLast(static line => line.Mid > 0) is { } latest && list.DataList[^1].Mid < latest.Mid)
            return; // These earlier lines were requested twice, and the first response has already added them.
        ChatMsg[] knownLines = isEarlier ? [.. lines] : [];
        ulong latestTime = target.LastChannelMsgTime;
        lines.Clear();
        target.LastChannelMsgTime = 0;
        foreach (var line in list.DataList.Select(line => Read(line, list.ToType, list.CidUid, ChatMsgType.HISTORY)).Where(IsVisible))
            AddLine(line);
        if (isEarlier)
        {
            lines.AddRange(knownLines);
            lines.RemoveRange(0, Math.Max(0, lines.Count - MsgLimits));
            target.LastChannelMsgTime = latestTime;
        }
        if (MarkForRefresh(GetBaseChatMsgFromType(target.Type)!))
            DispatchChannelMsg();
    }

    /// <summary>Removes all lines of a player.</summary>
    internal void OnServerClearUserChatNtf(Server_Clear_User_Chat_Ntf notice)
    {
        string user = notice.UserId.ToString(CultureInfo.InvariantCulture);
        foreach (var lines in ChatMsgs.Values.Concat(friendsChatMsgs.Values).Append(MiniChatMsgs).Append(MiniTeamMsgs))
            lines.RemoveAll(line => line.FromUserID == user);
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    static ChatMsg Read(MsgData line, uint channelType, string channel, ChatMsgType origin)
    {
        var extra = ChatMsgExtra.Parse(line.Extra);
        string sender = ResolvinChatUserID(line.FromUid);
        var read = new ChatMsg
        {
            MsgType = origin,
            Mid = line.Mid,
            IsChannel = channelType != 0,
            ChannelType = channelType,
            DisplayName = channelType != 0 ? channel : origin == ChatMsgType.HISTORY ? ResolvinChatUserID(channel) : sender,
            FromUserID = sender,
            FromUserName = extra.FromUserName ?? "",
            HeadIcon = extra.HeadIcon ?? "",
            HeadFrame = extra.HeadFrame,
            // The service only knows the first members of ChatContentType. The game uses the others itself.
            ContentType = Enum.IsDefined(line.MsgType) ? (ChatContentType)line.MsgType : ChatContentType.TEXT,
            Content = line.Content,
            CreateTime = line.CreateTime,
        };
        read.Type = JudgeMessageChannelType(read);
        return read;
    }

    void NewMessage(ChatMsg[] lines)
    {
        bool needsRefresh = false;
        lines = [.. lines.Where(IsVisible)];
        foreach (var line in lines)
        {
            if (line.ContentType == ChatContentType.TEXT
                && line is { MsgType: ChatMsgType.NORMAL, RecruitMsg: null, Type: not ChatChannelType.Private })
                AddTopMessage(line);
            AddLine(line);
            AddMainMiniChatMsg(line);
            AddTeamMiniChatMsg(line);
            var channel = GetBaseChatMsgFromType(line.Type)!;
            if (line.FromUserID != CurrentUserID && !IsSelected(line))
            {
                channel.IsHaveNewMessage |= line.Type != ChatChannelType.World; // The world channel always has new lines.
                if (line.Type == ChatChannelType.Private)
                    friendsBaseMsgs[line.DisplayName].IsHaveNewMessage = true;
            }
            needsRefresh |= MarkForRefresh(channel);
        }
        if (CurrentBaseMsg != null)
            CurrentBaseMsg.AddChatMsgNumber = lines.Count(IsSelected);
        if (needsRefresh)
            DispatchChannelMsg();
    }

    /// <summary>
    /// Returns true for a channel's first change in each second. Only then views are updated, because hundreds of players may
    /// write at the same time.
    /// </summary>
    static bool MarkForRefresh(BaseChatMsg channel)
    {
        bool isFirst = !channel.BRefreshUI;
        channel.BRefreshUI = true;
        return isFirst;
    }

    static bool IsVisible(ChatMsg line)
    {
        if (line.Type == ChatChannelType.Recruit)
            line.RecruitMsg = ChatRecruitMsg.Parse(line.Content);
        return line.Type != ChatChannelType.None && (line.Type != ChatChannelType.Recruit || line.RecruitMsg != null)
            && !IsBlockedUser(line.FromUserID);
    }

    /// <summary>Updates all views of the chat.</summary>
    public void DispatchChannelMsg()
    {
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
        if (CurrentBaseMsg != null)
            GameEvents.LevelMsg_ShowChatMessageNum.Raise(CurrentBaseMsg.AddChatMsgNumber);
    }

    bool IsSelected(ChatMsg line) => CurrentBaseMsg is { } target && target.Type == line.Type && target.DisplayName == line.DisplayName;

    /// <summary>Returns a line's channel or partner. A new partner is added.</summary>
    public BaseChatMsg GetBaseChatMsg(ChatMsg line) => line.Type == ChatChannelType.Private
        ? BuildFriendsChannel(line.DisplayName, line.FromUserID == line.DisplayName ? line.FromUserName : "")
        : GetBaseChatMsgFromType(line.Type)!;

    /// <summary>Adds a line. If the previous line is old, the time is shown between them.</summary>
    void AddLine(ChatMsg line)
    {
        bool isPrivate = line.Type == ChatChannelType.Private;
        var lines = LinesOf(line);
        var target = GetBaseChatMsg(line);
        if (isPrivate && line.MsgType != ChatMsgType.HISTORY && FriendsManager.IsRole(line.DisplayName))
            FriendsManager.GetInstance().AddRecentContacts(line.DisplayName);
        if (line.Mid > 0 && lines.Exists(other => other.Mid == line.Mid))
            return; // The line was already in the history that the service has just sent.
        if (FindRecruitmentPost(lines, line) is { } earlier)
        {
            earlier.RecruitMsg = line.RecruitMsg;
            return;
        }

        if (IndexFor(lines, line) == lines.Count && line.CreateTime > target.LastChannelMsgTime + MillisecondsBeforeTimeMark)
            Insert(lines, new ChatMsg { MsgType = ChatMsgType.TIME, Content = DescribeTime(line.CreateTime), CreateTime = line.CreateTime });
        target.LastChannelMsgTime = line.CreateTime;
        if (line.ContentType == ChatContentType.AUDIO)
        {
            OfflineVoiceManager.Instance.OnDownLoad(line.VoiceMsg = new OVTMessageData { serverFileId = line.Content });
            if (line.MsgType != ChatMsgType.HISTORY && line.FromUserID != CurrentUserID)
                GetOrAddList(voiceChatMsgs, line.DisplayName).Add(line.VoiceMsg);
        }
        if (isPrivate)
            AddFriendMsg(line);
        else
            AddNormalChatMsg(line);
    }

    /// <summary>Adds a line to its channel.</summary>
    public void AddNormalChatMsg(ChatMsg line) => Insert(LinesOf(line), line);

    /// <summary>Adds a line to a private chat.</summary>
    public void AddFriendMsg(ChatMsg line) => Insert(GetFriendsChatMsgs(line.DisplayName), line);

    static void Insert(List<ChatMsg> lines, ChatMsg line)
    {
        lines.Insert(IndexFor(lines, line), line);
        if (lines.Count > MsgLimits)
            lines.RemoveAt(0);
    }

    /// <summary>If a response was lost, the player's line is confirmed late. It belongs before newer lines of others.</summary>
    static int IndexFor(List<ChatMsg> lines, ChatMsg line)
    {
        int index = line.Mid > 0 ? lines.FindIndex(other => other.Mid > line.Mid) : -1;
        return index < 0 ? lines.Count : index;
    }

    /// <returns>The earlier recruitment post of the same team; null if there is none.</returns>
    static ChatMsg? FindRecruitmentPost(List<ChatMsg> lines, ChatMsg line) => line.RecruitMsg is { } post
        ? lines.Find(other => (other.RecruitMsg?.TeamId, other.RecruitMsg?.CreateTime) == (post.TeamId, post.CreateTime))
        : null;

    /// <summary>Adds a line to the latest ones of the team. Lines of other channels are ignored.</summary>
    public void AddTeamMiniChatMsg(ChatMsg line)
    {
        if (line.Type != ChatChannelType.Team)
            return;
        MiniTeamMsgs.Add(line);
        if (MiniTeamMsgs.Count > MiniChatLines)
            MiniTeamMsgs.RemoveAt(0);
        GameEvents.LevelMsg_NewTeamChatMessage.Raise(line);
    }

    /// <summary>Adds a line to the small chat, if that shows its channel.</summary>
    public void AddMainMiniChatMsg(ChatMsg line)
    {
        if (GetBaseChatMsgFromType(line.Type) is { IsAcceptMiniChatChannelTalk: false } || FindRecruitmentPost(MiniChatMsgs, line) != null)
            return;
        MiniChatMsgs.Add(line);
        if (MiniChatMsgs.Count > MiniChatLines)
            MiniChatMsgs.RemoveAt(0);
    }

    /// <summary>Shows a line above its author's head.</summary>
    public void AddTopMessage(ChatMsg line)
    {
        if (long.TryParse(line.FromUserID, CultureInfo.InvariantCulture, out long sender)
            && GameApp.Instance.UnitManager.GetUnitByUserId(sender)?.Data is { } speaker)
            GameEvents.LevelMsg_OnTopMessage.Raise(new Server_Chat_Ntf { ObjId = speaker.UserObjId, ChatContent = line.Content });
    }

    /// <summary>Uses the player's local time.</summary>
    public static string DescribeTime(ulong milliseconds)
    {
        var time = ConvertLongToDateTime(milliseconds);
        return (Clock.SteadyUtcNow.ToLocalTime() - time).Days switch
        {
            0 => $"{time.Hour}:{time.Minute:D2}",
            1 => $"Yesterday{time.Hour}:{time.Minute:D2}",
            _ => $"{time.Month}/{time.Day} {time.Hour}:{time.Minute:D2}",
        };
    }
}
