using System.Globalization;

namespace Game;

/// <summary>All channels and private chats with their lines, and which of them is selected.</summary>
[ForScripts]
public sealed partial class ChatManager : ILogout
{
    /// <summary>The maximum number of lines per channel or partner. The oldest are dropped.</summary>
    public const int MsgLimits = 300;

    const int MiniChatLines = 3;
    const uint LinesOfHistory = 40;
    const ulong MillisecondsBeforeTimeMark = 600_000;

    /// <summary>
    /// The channels that the values of <see cref="HomeWorldMiniChatSetup"/> stand for. <see cref="VoiceChatSetup"/> lacks the
    /// last two.
    /// </summary>
    static readonly ChatChannelType[] setupChannels =
    [
        ChatChannelType.Team, ChatChannelType.World, ChatChannelType.Union, ChatChannelType.Private, ChatChannelType.Recruit,
        ChatChannelType.System,
    ];

    readonly Dictionary<string, BaseChatMsg> friendsBaseMsgs = [];
    readonly Dictionary<string, List<ChatMsg>> friendsChatMsgs = [];

    /// <summary>Channels and partners with unsent or unread text, by character, for the next login.</summary>
    readonly Dictionary<string, BaseChatMsg[]> unfinished = [];
    bool isListening;

    ChatManager()
    {
        var messages = service.Messages;
        messages.msgInfoDelegate += OnMsgInfo;
        messages.msgInfoListDelegate += OnMsgInfoList;
        messages.msgHistoryRspDelegate += OnMsgHistory;
        messages.forbidTimeRspDelegate += OnForbidTime;
        messages.answered += OnResponse;
        messages.resumed += () =>
        {
            // Earlier requests may have failed, or their responses may be lost.
            foreach (var partner in friendsBaseMsgs.Values)
            {
                if (FriendsManager.IsRole(partner.FromUserID) && !partner.HasHistory)
                    RequestHistory(partner);
            }
        };
        InitChannle();
    }

    public string CurrentUserName { get; private set; } = "";

    /// <summary>The character's id; empty before the player has entered the world.</summary>
    public string CurrentUserID { get; private set; } = "";

    public static string HeadIcon => GameApp.Instance.GameData.RoleInfo?.IconMd5 ?? "";

    /// <summary>An NPC, set by scripts, who receives everything that the player writes.</summary>
    public BaseChatMsg? CurrentNpcBaseMsg { get; set; }

    /// <summary>The selected channel or partner.</summary>
    public BaseChatMsg? CurrentBaseMsg { get; private set; }

    public List<BaseChatMsg> BaseMsgs { get; } = [];

    /// <summary>The lines of each channel, by the channel's id.</summary>
    public Dictionary<string, List<ChatMsg>> ChatMsgs { get; } = [];

    public List<ChatMsg> MiniChatMsgs { get; } = [];

    /// <summary>The latest lines of the team.</summary>
    public List<ChatMsg> MiniTeamMsgs { get; } = [];

    /// <summary>Which lines the small chat shows at home: team, world, guild, private, recruitment, system.</summary>
    public bool[] HomeWorldMiniChatSetup { get; } = [true, true, true, true, false, true];

    /// <summary>Which lines the small chat shows outside the home, in the same order.</summary>
    public bool[] PerspnWorldMiniChatSetup { get; } = [true, false, true, true, false, true];

    public static ChatManager GetInstance() => Singletons.Get<ChatManager>();

    public List<BaseChatMsg> GetChatTargets() => BaseMsgs;

    public BaseChatMsg? GetBaseChatMsgFromType(ChatChannelType type) => BaseMsgs.Find(channel => channel.Type == type);

    public List<ChatMsg>? GetChatMsg(string? channel) => channel == null ? null : ChatMsgs.GetValueOrDefault(channel);

    /// <summary>The private chat partners.</summary>
    public IEnumerable<BaseChatMsg> Partners => friendsBaseMsgs.Values;

    /// <returns>Null if there is no chat with the character.</returns>
    public BaseChatMsg? GetFriendsChannel(string roleId) => friendsBaseMsgs.GetValueOrDefault(roleId);

    public List<ChatMsg> GetFriendsChatMsgs(string roleId) => GetOrAddList(friendsChatMsgs, roleId);

    public List<ChatMsg> LinesOf(BaseChatMsg target) =>
        GetOrAddList(target.Type == ChatChannelType.Private ? friendsChatMsgs : ChatMsgs, target.DisplayName);

    public List<ChatMsg> GetMiniChatMsgs() => MiniChatMsgs;

    public void SetCurrentBaseMsg(ChatChannelType type) => SetCurrentChatTarget(GetBaseChatMsgFromType(type) ?? CurrentBaseMsg);

    /// <summary>Selects a channel or partner, and marks the lines as read.</summary>
    public void SetCurrentChatTarget(BaseChatMsg? target)
    {
        CurrentBaseMsg = target;
        if (target != null)
            target.IsHaveNewMessage = false;
    }

    /// <summary>Opens a private chat, and requests its earlier lines from the service.</summary>
    public BaseChatMsg BuildFriendsChannel(string roleId, string name)
    {
        if (!friendsBaseMsgs.TryGetValue(roleId, out var partner))
        {
            friendsBaseMsgs[roleId] = partner = new BaseChatMsg
            {
                DisplayName = roleId, FromUserID = roleId, Type = ChatChannelType.Private, IsAcceptMiniChatChannelTalk = true,
            };
            if (FriendsManager.IsRole(roleId))
                RequestHistory(partner);
        }
        if (name.Length > 0)
            partner.FromUserName = name;
        return partner;
    }

    /// <summary>Closes the chat with a former friend, unless it has unsent text. The service keeps the lines.</summary>
    internal void RemoveFriendsChannel(string roleId)
    {
        if (friendsBaseMsgs.GetValueOrDefault(roleId) is not { HasUnsaid: false } partner)
            return;
        friendsBaseMsgs.Remove(roleId);
        friendsChatMsgs.Remove(roleId);
        if (CurrentBaseMsg == partner)
        {
            SetCurrentBaseMsg(ChatChannelType.Private);
            GameEvents.LevelMsg_ChannelChangeMessage.Raise(CurrentBaseMsg);
        }
        GameEvents.LevelMsg_RemoveChatTarget.Raise(partner);
    }

    /// <summary>Called when the player has entered a room. Another character starts with empty channels.</summary>
    public void Init(long roleId, string name)
    {
        string id = roleId.ToString(CultureInfo.InvariantCulture);
        CurrentUserName = name;
        if (id == CurrentUserID)
            return;
        if (!isListening)
            Listen();
        OnLogoutClean();
        (CurrentUserID, CurrentUserName) = (id, name);
        foreach (var old in unfinished.GetValueOrDefault(id, []))
        {
            var target = old.FromUserID.Length == 0 ? GetBaseChatMsgFromType(old.Type)! : BuildFriendsChannel(old.FromUserID, old.FromUserName);
            (target.Draft, target.Refused, target.IsHaveNewMessage) = (old.Draft, old.Refused, old.IsHaveNewMessage);
        }
        AddNotices(GetBaseChatMsgFromType(ChatChannelType.System)!);
    }

    public void OnLogoutClean()
    {
        if (CurrentUserID.Length > 0)
        {
            unfinished[CurrentUserID] =
            [
                .. BaseMsgs.Where(static channel => channel.HasUnsaid),
                .. friendsBaseMsgs.Values.Where(static partner => partner.HasUnsaid || partner.IsHaveNewMessage),
            ];
        }
        (CurrentUserID, CurrentUserName, CurrentNpcBaseMsg) = ("", "", null);

        // Otherwise, the recording would be sent in the next player's name.
        bool isRecording = recordings.Count > 0;
        ClearChatMsgs();
        if (isRecording)
            StopVoice();
        friendsBaseMsgs.Clear();
        InitChannle();
        Logout();
    }

    /// <summary>Applies the settings of the small chat.</summary>
    /// <param name="level">By default, the player's current level.</param>
    public void SetMiniChatSetup(LevelTypeE level = LevelTypeE.empty)
    {
        if (level == LevelTypeE.empty)
            level = GameApp.Instance.GameData.CurLevelData.LevelType;
        bool[] setup = level == LevelTypeE.home ? HomeWorldMiniChatSetup : PerspnWorldMiniChatSetup;
        foreach (var (type, isShown) in setupChannels.Zip(setup))
            SetMiniChat(type, isShown);
        SetMiniChat(ChatChannelType.Current, isShown: false);
    }

    public void SetMiniChat(ChatChannelType type, bool isShown) => GetBaseChatMsgFromType(type)?.IsAcceptMiniChatChannelTalk = isShown;

    /// <summary>Removes all lines.</summary>
    public void ClearChatMsgs()
    {
        ForbidTime = 0;
        MiniChatMsgs.Clear();
        MiniTeamMsgs.Clear();
        voiceChatMsgs.Clear();
        recordings.Clear();
        foreach (var lines in ChatMsgs.Values.Concat(friendsChatMsgs.Values))
            lines.Clear();
    }

    /// <summary>Called at the first login, because the manager is created before the game.</summary>
    void Listen()
    {
        isListening = true;
        XTimerManager.Instance.AddTimer(this, OnUpdateChannelTime, gapTime: 1, times: 0);
        GameEvents.Game_Language_Changed.Add(_ => SendChangeChannelMessage_Internal());
        GameEvents.KELB_NOTICEDATA_BACK.Add(TranslateNotices);
        GameEvents.GameServerReconnectSuccessMsg.Add(ReConnectVoiceMsg);
        GameEvents.OnMessageResultNotify.Add(OnMessageResultNotify);
        GameEvents.OnMessagErrorNotify.Add(OnMessagErrorNotify);
        GameEvents.OnMessageGetLengthNotify.Add(_ => GameEvents.LevelMsg_NewChatMessage.Raise(true));
    }

    /// <summary>Requests the lines before the earliest known one.</summary>
    public void AskForEarlier(BaseChatMsg target)
    {
        if (LinesOf(target) is { Count: < MsgLimits } lines && lines.Find(static line => line.Mid > 0) is { } first)
            RequestHistory(target, first.Mid);
    }

    void RequestHistory(BaseChatMsg target, ulong before = 0) => service.Messages.GetHistoryChannelMsgInfo(
        target.ChannelType, target.IsChannel ? target.DisplayName : GetChatUserID(target.FromUserID), LinesOfHistory, before);

    /// <summary>Recreates the channels. Their names are placeholders until the server sends the channels' ids.</summary>
    void InitChannle()
    {
        BaseMsgs.Clear();
        Add(ChatChannelType.World, "shijie", secondsBetweenLines: 5);
        Add(ChatChannelType.Current, "dangqian");
        Add(ChatChannelType.Union, "gonghui", isJoined: false);
        Add(ChatChannelType.Team, "zudui", isJoined: false);
        Add(ChatChannelType.Private, "siliao");
        Add(ChatChannelType.Recruit, "zhaomu");
        Add(ChatChannelType.System, "xitong");
        SetCurrentBaseMsg(ChatChannelType.System);

        void Add(ChatChannelType type, string name, int secondsBetweenLines = 0, bool isJoined = true) => BaseMsgs.Add(new BaseChatMsg
        {
            DisplayName = name, Type = type, IsChannel = type != ChatChannelType.Private, TalkCD = secondsBetweenLines,
            BShow = isJoined,
        });
    }

    static List<T> GetOrAddList<T>(Dictionary<string, List<T>> lists, string name)
    {
        if (!lists.TryGetValue(name, out var lines))
            lists[name] = lines = [];
        return lines;
    }
}
