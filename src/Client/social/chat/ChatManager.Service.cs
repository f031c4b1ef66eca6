using chat.client;
using Engine;
using Tovrin;

namespace Game;

// Between the player, the game server, which tells where the chat service is and who belongs to which channel, and the service.
public sealed partial class ChatManager
{
    const uint WorldLines = 1;
    const uint RecruitLines = 2;

    // Texts for what isn't sent.
    const int BlockedByMe = 84221;
    const int BlockedByHim = 84222;
    const int Unspeakable = 84230;
    const int Later = 84231;

    static readonly Dictionary<AckStatus, int> refusals = new()
    {
        [AckStatus.KNotInChannel] = 84226, [AckStatus.KTooLong] = 84227, [AckStatus.KForbidden] = 84228, [AckStatus.KTooQuick] = 84229,
        [AckStatus.KBlacked] = BlockedByHim,
    };

    readonly ChatClientManager service = new();
    string url = "";
    string token = "";

    /// <summary>The game's name at the chat service.</summary>
    public static string appid { get; set; } = "trstaco";

    /// <summary>Seconds in which the player may not write.</summary>
    public int ForbidTime { get; private set; }

    /// <summary>How many channels the world has for all who speak a language, and in which of them the player is.</summary>
    public uint MaxWorldChannelNum { get; private set; }

    /// <inheritdoc cref="MaxWorldChannelNum"/>
    public uint CurrentWorldChannelIndex { get; private set; }

    public ChatClientManager.ConnectStatus status => service.Status;

    internal void ON_Server_Chat_Service_Info(Server_Chat_Service_Info message) =>
        (url, MaxWorldChannelNum) = ($"http://{message.ChatServiceIp}:{message.ChatServicePort}/proxy", message.NumOfWorldChannels);

    internal void ON_Server_Chat_Token_Rsp(Server_Chat_Token_Rsp message)
    {
        if (message.ChatToken == token)
            return;
        token = message.ChatToken;
        service.AsyncLogin(url, new LoginReq { Appid = appid, Token = token, Uid = GetChatUserID(CurrentUserID) });
        ChangeChannels();
    }

    internal void ON_Server_World_Channel(Server_World_Channel message)
    {
        if (message.ErrorCode != 0)
            return;
        CurrentWorldChannelIndex = message.WorldChannelId;
        Join(message.ChannelInfo);
    }

    internal void ON_Server_Channel_Info(Server_Channel_Info message)
    {
        if (message.Operator == 0)
            Join(message.ChannelInfo);
        else
            Leave(message.ChannelInfo);
    }

    /// <summary>Until a game server leads the player to the service again.</summary>
    public void Logout()
    {
        token = "";
        service.Logout();
    }

    /// <summary>Says something. It is shown when the service has accepted it.</summary>
    /// <param name="type">None: to whom the player talks at the moment.</param>
    public void SendMessage(string content, ChatContentType kind = ChatContentType.TEXT, ChatChannelType type = ChatChannelType.None)
    {
        var target = CurrentNpcBaseMsg ?? (type == ChatChannelType.None ? CurrentBaseMsg : GetBaseChatMsgFromType(type));
        if (content.Length > 0 && target != null)
            Send(target, content, kind);
    }

    void Send(BaseChatMsg target, string content, ChatContentType kind)
    {
        if (target.IsChannel && target.ChannelType == 0)
        {
            Refuse(target, content, kind, Unspeakable);
            return;
        }
        if (!target.IsChannel && FriendsManager.GetInstance().IsBlocked(target.FromUserID))
        {
            Refuse(target, content, kind, BlockedByMe);
            return;
        }
        var line = new ChatMsg
        {
            IsChannel = target.IsChannel, DisplayName = target.DisplayName, ChannelType = target.ChannelType,
            FromUserID = CurrentUserID, FromUserName = CurrentUserName, Content = content, ContentType = kind, CreateTime = Now,
            HeadIcon = HeadIcon, HeadFrame = GetEquipedBorderId(),
        };
        line.Type = JudgeMessageChannelType(line);
        string extra = new ChatMsgExtra(
            line.FromUserName, line.HeadIcon, line.HeadFrame, GetQlogXMLString(line, target.FromUserID)).ToString();
        target.DistanceTalkTime = target.TalkCD;
        uint area = FriendsManager.GetAreaIdByUserId(target.FromUserID);
        bool isShort = target.IsChannel
            ? service.Messages.SendChannelMsgInfo(target.ChannelType, target.DisplayName, content, null, extra, (MsgType)kind)
            : service.Messages.SendPersonalMsgInfo(
                GetChatUserID(target.FromUserID), content, area == FriendsManager.GetInstance().AreaId ? 0 : area, null, extra, (MsgType)kind);
        if (!isShort)
            Refuse(target, content, kind, refusals[AckStatus.KTooLong]);
        else if (status != ChatClientManager.ConnectStatus.Connect)
            Tell(Later);
    }

    static void Tell(int what) => GameEvents.GameMsg_ShowToast.Raise(LanguageManager.Instance.GetText(what));

    /// <summary>Says something to all who are near.</summary>
    public void SendQuikMessage(string content) => SendMessage(content, type: ChatChannelType.Current);

    /// <summary>Asks how long the player may not write: <see cref="ForbidTime"/>.</summary>
    public void SendForbidTime() => service.Messages.SendForbidTimeReq();

    /// <summary>Tells everybody that a team looks for others. Said again, it takes the place of what was said before.</summary>
    /// <param name="count">How many it has.</param>
    /// <param name="began">When the team began, as the game server says it.</param>
    public void SendRecruitMessage(string team, int count, ulong began) =>
        SendMessage(new ChatRecruitMsg(team, 0, count, 0, 0, began).ToString(), type: ChatChannelType.Recruit);

    /// <summary>Scripts know what is drawn around the player's portrait; 0: nothing.</summary>
    static int GetEquipedBorderId() => LuaInstance.luaEnv.Run("""
        local found, model = pcall(require, 'Model.HeadBoaderModel')
        return found and math.tointeger(model.GetEquipedBorderId())
        """) is [long frame] ? (int)frame : 0;

    void TakeAnswer(MsgInfo sent, MsgDataServerAck answer)
    {
        var line = Read(sent.Data, sent.ToType, sent.ToId, ChatMsgType.NORMAL);
        (line.FromUserID, line.CreateTime) = (CurrentUserID, Now);
        if (!line.IsChannel)
            line.DisplayName = ResolvinChatUserID(sent.ToId);
        if (answer.Status != AckStatus.KOk)
        {
            Log.Warning($"聊天发送消息失败：{answer.Status}");
            if (answer.Status == AckStatus.KForbidden)
                SendForbidTime();
            var target = line.IsChannel ? GetBaseChatMsgFromType(line.Type) : BuildFriendsChannel(line.DisplayName, "");
            if (target != null)
                Refuse(target, line.Content, line.ContentType, refusals.GetValueOrDefault(answer.Status, Unspeakable));
            return;
        }
        if (answer.Content.Length > 0)
            line.Content = answer.Content;
        line.Mid = answer.Mid;
        NewMessage([line]);
    }

    /// <summary>The player hears why, and finds what he has written where he wrote it.</summary>
    void Refuse(BaseChatMsg target, string content, ChatContentType kind, int why)
    {
        if (kind == ChatContentType.TEXT && target.Type != ChatChannelType.Recruit)
            (target.Refused ??= new Queue<string>()).Enqueue(content);
        Tell(why);
        GameEvents.LevelMsg_NewChatMessage.Raise(true);
    }

    void OnForbidTime(ForbidTimeRsp answer)
    {
        if (!answer.Result)
            return;
        ForbidTime = answer.Time;
        GameEvents.LevelMsg_OnChatTalkTime.Raise(true);
    }

    /// <summary>Once a second.</summary>
    void OnUpdateChannelTime()
    {
        bool isCounting = ForbidTime > 0;
        ForbidTime = Math.Max(0, ForbidTime - 1);
        bool isNews = false;
        foreach (var channel in BaseMsgs)
        {
            isCounting |= channel.DistanceTalkTime > 0;
            channel.DistanceTalkTime = Math.Max(0, channel.DistanceTalkTime - 1);
            isNews |= channel.BRefreshUI;
            channel.BRefreshUI = false;
        }
        if (isCounting)
            GameEvents.LevelMsg_OnChatTalkTime.Raise(true);
        if (isNews)
            TellViews();
    }

    /// <summary>Asks for the channels in which the player's language is spoken.</summary>
    void ChangeChannels()
    {
        Ask(ChatChannelType.World, WorldLines);
        Ask(ChatChannelType.Recruit, RecruitLines);

        void Ask(ChatChannelType type, uint kind)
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

    void Join(Channel_Info info)
    {
        if (Find(info) is not { } channel)
            return;
        (channel.DisplayName, channel.ChannelType, channel.BShow) = (info.Cid, info.Ctype, true);
        if (GetChatMsg(info.Cid) is not [_, ..])
            AddNotices(channel);
        GameEvents.LevelMsg_RefreshMessageList.Raise();
    }

    /// <summary>The player has no team, or no guild: when he was sent away, his line may have been lost.</summary>
    internal void Leave(ChatChannelType type)
    {
        if (GetBaseChatMsgFromType(type) is { BShow: true } channel)
            Leave(channel);
    }

    void Leave(Channel_Info info)
    {
        if (Find(info) is { } channel && channel.DisplayName == info.Cid)
            Leave(channel);
    }

    void Leave(BaseChatMsg channel)
    {
        channel.BShow = false;
        if (CurrentBaseMsg == channel && !channel.HasUnsaid)
            SetCurrentBaseMsg(ChatChannelType.System);
        GameEvents.LevelMsg_RemoveChatTarget.Raise(channel);
    }

    BaseChatMsg? Find(Channel_Info? info) => info == null
        ? null
        : GetBaseChatMsgFromType(JudgeMessageChannelType(new BaseChatMsg { IsChannel = true, ChannelType = info.Ctype }));
}
