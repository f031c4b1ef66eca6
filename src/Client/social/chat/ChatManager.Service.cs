using chat.client;
using Engine;
using Tovrin;

namespace Game;

// Sends lines to the chat service. The game server sends the service's address and the player's channels.
public sealed partial class ChatManager
{
    const uint WorldChannel = 1;
    const uint RecruitChannel = 2;

    // Texts for lines that are rejected or sent later.
    const int BlockedByMe = 84221;
    const int BlockedByPartner = 84222;
    const int CannotSend = 84230;
    const int SentLater = 84231;

    static readonly Dictionary<AckStatus, int> rejectionTexts = new()
    {
        [AckStatus.KNotInChannel] = 84226, [AckStatus.KTooLong] = 84227, [AckStatus.KForbidden] = 84228, [AckStatus.KTooQuick] = 84229,
        [AckStatus.KBlacked] = BlockedByPartner,
    };

    readonly ChatClientManager service = new();
    string url = "";
    string token = "";

    /// <summary>The game's id at the chat service.</summary>
    public static string appid { get; set; } = "trstaco";

    /// <summary>Seconds until the player may write again after a ban.</summary>
    public int ForbidTime { get; private set; }

    /// <summary>How many world channels there are for a language.</summary>
    public uint MaxWorldChannelNum { get; private set; }

    /// <summary>The world channel that the player is in.</summary>
    public uint CurrentWorldChannelIndex { get; private set; }

    public ChatClientManager.ConnectStatus status => service.Status;

    internal void ON_Server_Chat_Service_Info(Server_Chat_Service_Info message) =>
        (url, MaxWorldChannelNum) = ($"http://{message.ChatServiceIp}:{message.ChatServicePort}/proxy", message.NumOfWorldChannels);

    internal void ON_Server_Chat_Token_Rsp(Server_Chat_Token_Rsp message)
    {
        if (message.ChatToken == token)
            return;
        token = message.ChatToken;
        InitChatClientManager();
        SendChangeChannelMessage_Internal();
    }

    /// <summary>Logs in to the chat service.</summary>
    public void InitChatClientManager() =>
        service.AsyncLogin(url, new LoginReq { Appid = appid, Token = token, Uid = GetChatUserID(CurrentUserID) });

    internal void ON_Server_World_Channel(Server_World_Channel message)
    {
        if (message.ErrorCode != 0)
            return;
        CurrentWorldChannelIndex = message.WorldChannelId;
        if (message.ChannelInfo != null)
            SetBaseMsgs(Read(message.ChannelInfo));
    }

    internal void ON_Server_Channel_Info(Server_Channel_Info message)
    {
        if (message.ChannelInfo == null)
            return;
        var channel = Read(message.ChannelInfo);
        if (message.Operator == 0)
            SetBaseMsgs(channel);
        else
            RemoveChatTarget(channel);
    }

    /// <summary>Logs out of the chat service until a game server sends a new token.</summary>
    public void Logout()
    {
        token = "";
        service.Logout();
    }

    /// <summary>Sends a line. It is shown when the service has accepted it.</summary>
    /// <param name="type">None for the selected channel or partner.</param>
    public void SendMessage(string content, ChatContentType kind = ChatContentType.TEXT, ChatChannelType type = ChatChannelType.None)
    {
        if (CurrentNpcBaseMsg != null)
            SendNpcMessage(content, kind);
        else if ((type == ChatChannelType.None ? CurrentBaseMsg : GetBaseChatMsgFromType(type)) is { } target && content.Length > 0)
            Send(target, content, kind);
    }

    /// <summary>Sends a line to <see cref="CurrentNpcBaseMsg"/>.</summary>
    public void SendNpcMessage(string content, ChatContentType kind)
    {
        if (CurrentNpcBaseMsg != null && content.Length > 0)
            Send(CurrentNpcBaseMsg, content, kind);
    }

    /// <summary>Returns a new line of the player for a channel or partner.</summary>
    public ChatMsg GetSendMessage(BaseChatMsg target, string content, ChatContentType kind)
    {
        var line = new ChatMsg
        {
            IsChannel = target.IsChannel, DisplayName = target.DisplayName, ChannelType = target.ChannelType,
            FromUserID = CurrentUserID, FromUserName = CurrentUserName, Content = content, ContentType = kind, CreateTime = Now,
            HeadIcon = HeadIcon, HeadFrame = GetEquipedBorderId(),
        };
        line.Type = JudgeMessageChannelType(line);
        return line;
    }

    void Send(BaseChatMsg target, string content, ChatContentType kind)
    {
        if (target.IsChannel && target.ChannelType == 0)
        {
            Reject(target, content, kind, CannotSend);
            return;
        }
        if (!target.IsChannel && FriendsManager.GetInstance().IsBlocked(target.FromUserID))
        {
            Reject(target, content, kind, BlockedByMe);
            return;
        }
        var line = GetSendMessage(target, content, kind);
        string extra = new ChatMsgExtra(
            line.FromUserName, line.HeadIcon, line.HeadFrame, GetQlogXMLString(line, target.FromUserID)).ToString();
        target.DistanceTalkTime = target.TalkCD;
        uint area = FriendsManager.GetAreaIdByUserId(target.FromUserID);
        bool isAccepted = target.IsChannel
            ? service.Messages.SendChannelMsgInfo(target.ChannelType, target.DisplayName, content, answered: null, extra, (MsgType)kind)
            : service.Messages.SendPersonalMsgInfo(
                GetChatUserID(target.FromUserID), content, area == FriendsManager.GetInstance().AreaId ? 0 : area, answered: null, extra,
                (MsgType)kind);
        if (!isAccepted)
            Reject(target, content, kind, rejectionTexts[AckStatus.KTooLong]);
        else if (status != ChatClientManager.ConnectStatus.Connect)
            ShowToast(SentLater);
    }

    static void ShowToast(int text) => GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(text));

    /// <summary>Sends a line to the room.</summary>
    public void SendQuikMessage(string content) => SendMessage(content, type: ChatChannelType.Current);

    /// <summary>Requests <see cref="ForbidTime"/>.</summary>
    public void SendForbidTime() => service.Messages.SendForbidTimeReq();

    /// <summary>Sends a recruitment post. It replaces the team's earlier one.</summary>
    /// <param name="count">The number of members.</param>
    /// <param name="createTime">The game server's creation time of the team.</param>
    public void SendRecruitMessage(string team, int count, ulong createTime) => SendMessage(
        new ChatRecruitMsg(team, Id: 0, count, Difficulty: 0, PersonId: 0, createTime).ToString(), type: ChatChannelType.Recruit);

    /// <summary>Only scripts know the frame of the player's portrait. 0 if there is none.</summary>
    static int GetEquipedBorderId() => LuaInstance.luaEnv.Run("""
        local found, model = pcall(require, 'Model.HeadBoaderModel')
        local frame = found and model.GetEquipedBorderId()
        return frame and math.tointeger(frame)
        """) is [long frame] ? (int)frame : 0;

    void OnResponse(MsgInfo sent, MsgDataServerAck response)
    {
        var line = Read(sent.Data, sent.ToType, sent.ToId, ChatMsgType.NORMAL);
        (line.FromUserID, line.CreateTime) = (CurrentUserID, Now);
        if (!line.IsChannel)
            line.DisplayName = ResolvinChatUserID(sent.ToId);
        if (response.Status != AckStatus.KOk)
        {
            Log.Warning($"聊天发送消息失败：{response.Status}"); // "A chat message couldn't be sent"
            if (response.Status == AckStatus.KForbidden)
                SendForbidTime();
            var target = line.IsChannel ? GetBaseChatMsgFromType(line.Type) : BuildFriendsChannel(line.DisplayName, name: "");
            if (target != null)
                Reject(target, line.Content, line.ContentType, rejectionTexts.GetValueOrDefault(response.Status, CannotSend));
            return;
        }
        if (response.Content.Length > 0)
            line.Content = response.Content;
        line.Mid = response.Mid;
        NewMessage([line]);
    }

    /// <summary>Shows why a line was rejected, and keeps the line, so that the player can change it.</summary>
    void Reject(BaseChatMsg target, string content, ChatContentType kind, int reasonText)
    {
        if (kind == ChatContentType.TEXT && target.Type != ChatChannelType.Recruit)
            (target.Refused ??= new Queue<string>()).Enqueue(content);
        ShowToast(reasonText);
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    void OnForbidTime(ForbidTimeRsp response)
    {
        if (!response.Result)
            return;
        ForbidTime = response.Time;
        GameEvents.LevelMsg_OnChatTalkTime.Raise(true);
    }

    /// <summary>Called once a second.</summary>
    void OnUpdateChannelTime()
    {
        bool isCounting = ForbidTime > 0;
        ForbidTime = Math.Max(0, ForbidTime - 1);
        bool needsRefresh = false;
        foreach (var channel in BaseMsgs)
        {
            isCounting |= channel.DistanceTalkTime > 0;
            channel.DistanceTalkTime = Math.Max(0, channel.DistanceTalkTime - 1);
            needsRefresh |= channel.BRefreshUI;
            channel.BRefreshUI = false;
        }
        if (isCounting)
            GameEvents.LevelMsg_OnChatTalkTime.Raise(true);
        if (needsRefresh)
            DispatchChannelMsg();
    }

    /// <summary>Requests the world and recruitment channels for the player's language.</summary>
    public void SendChangeChannelMessage_Internal()
    {
        Request(ChatChannelType.World, WorldChannel);
        Request(ChatChannelType.Recruit, RecruitChannel);

        void Request(ChatChannelType type, uint kind)
        {
            var channel = GetBaseChatMsgFromType(type)!;
            GNetUtil.SendNetMessage(new Client_Change_Channel_Req
            {
                OldWorldChannel = channel.ChannelType == 0
                    ? null
                    : new Channel_Info { Ctype = channel.ChannelType, Cid = channel.DisplayName },
                NewWorldChannelId = (uint)LanguageManager.Instance.CurLanguage,
                Ctype = kind,
            }, GGameTcpConnect.Name);
        }
    }

    /// <summary>Called when the player joins a channel, or when its id changes.</summary>
    public void SetBaseMsgs(BaseChatMsg joined)
    {
        if (GetBaseChatMsgFromType(joined.Type) is not { } channel)
            return;
        channel.IsHaveNewMessage &= channel.DisplayName == joined.DisplayName; // Lines of the previous channel aren't shown any more.
        (channel.DisplayName, channel.ChannelType, channel.BShow) = (joined.DisplayName, joined.ChannelType, true);
        if (GetChatMsg(channel.DisplayName) is null or [])
            AddNotices(channel);
        GameEvents.LevelMsg_RefreshMessageList.Raise();
    }

    /// <summary>
    /// Called when the player has no team or guild. While the client was offline, it may have missed that the player left the channel.
    /// </summary>
    internal void Leave(ChatChannelType type)
    {
        if (GetBaseChatMsgFromType(type) is { BShow: true } channel)
            RemoveChatTarget(channel);
    }

    /// <summary>Called when the player has left a channel.</summary>
    public void RemoveChatTarget(BaseChatMsg left)
    {
        if (GetBaseChatMsgFromType(left.Type) is not { } channel || channel.DisplayName != left.DisplayName)
            return;
        channel.BShow = false;
        if (CurrentBaseMsg == channel && !channel.HasUnsaid)
            SetCurrentBaseMsg(ChatChannelType.System);
        GameEvents.LevelMsg_RemoveChatTarget.Raise(channel);
    }

    static BaseChatMsg Read(Channel_Info info)
    {
        var channel = new BaseChatMsg { IsChannel = true, DisplayName = info.Cid, ChannelType = info.Ctype };
        channel.Type = JudgeMessageChannelType(channel);
        return channel;
    }
}
