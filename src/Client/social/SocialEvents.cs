using Tovrin;

namespace Game;

public static partial class GameEvents
{
    public static readonly GameEvent<bool> LevelMsg_NewChatMessage = new(GameMessage.LevelMsg_NewChatMessage);
    public static readonly GameEvent<int> LevelMsg_ShowChatMessageNum = new(GameMessage.LevelMsg_ShowChatMessageNum);

    /// <summary>Somebody of the player's team has said something.</summary>
    public static readonly GameEvent<ChatMsg> LevelMsg_NewTeamChatMessage = new(GameMessage.LevelMsg_NewTeamChatMessage);

    public static readonly GameEvent<BaseChatMsg> LevelMsg_NewChatTarget = new(GameMessage.LevelMsg_NewChatTarget);

    /// <summary>The player talks to another one, as the partner whom he had chosen is gone.</summary>
    public static readonly GameEvent<BaseChatMsg> LevelMsg_ChannelChangeMessage = new(GameMessage.LevelMsg_ChannelChangeMessage);

    public static readonly GameEvent<BaseChatMsg> LevelMsg_RemoveChatTarget = new(GameMessage.LevelMsg_RemoveChatTarget);
    public static readonly GameEvent LevelMsg_RefreshMessageList = new(GameMessage.LevelMsg_RefreshMessageList);
    public static readonly GameEvent<bool> LevelMsg_OnChatTalkTime = new(GameMessage.LevelMsg_OnChatTalkTime);

    /// <summary>Somebody in view says something.</summary>
    public static readonly GameEvent<Server_Chat_Ntf> LevelMsg_OnTopMessage = new(GameMessage.LevelMsg_OnTopMessage);

    public static readonly GameEvent LevelMsg_OnRefreshFriendsList = new(GameMessage.LevelMsg_OnRefreshFriendsList);

    /// <summary>Who has been looked for; none when there is nobody of that name.</summary>
    public static readonly GameEvent<FriendInfo?> LevelMsg_OnSearchFriend = new(GameMessage.LevelMsg_OnSearchFriend);

    /// <summary>Who has been asked about; without a name when there is nobody of that id.</summary>
    public static readonly GameEvent<FriendInfo> LevelMsg_OnSearchPersonInfo = new(GameMessage.LevelMsg_OnSearchPersonInfo);

    /// <summary>Somebody in the dungeon has been asked about; none when there is nobody of that id.</summary>
    public static readonly GameEvent<FriendInfo?> LevelMsg_OnDungeonChatPerson = new(GameMessage.LevelMsg_OnDungeonChatPerson);

    /// <summary>Somebody who wanted to be a friend has his answer.</summary>
    public static readonly GameEvent<string> LevelMsg_OnDeleteApplication = new(GameMessage.LevelMsg_OnDeleteApplication);

    public static readonly GameEvent<Server_SendApplicationRsp> LevelMsg_OnSendApplicationRsp =
        new(GameMessage.LevelMsg_OnSendApplicationRsp);

    /// <summary>Somebody wants to be a friend; false: all of them have their answer.</summary>
    public static readonly GameEvent<bool> LevelMsg_OnApplicationNotify = new(GameMessage.LevelMsg_OnApplicationNotify);

    /// <summary>There is one more; how many there are.</summary>
    public static readonly GameEvent<int> AddFriends = new(GameMessage.AddFriends);

    /// <summary>All friends are known now; how many there are.</summary>
    public static readonly GameEvent<int> GetCurrentFriendsNum = new(GameMessage.GetCurrentFriendsNum);

    /// <summary>The player has come to another level, and may have more friends.</summary>
    public static readonly GameEvent<int> LevelMsg_OnUpdateFriendsListMaxLength =
        new(GameMessage.LevelMsg_OnUpdateFriendsListMaxLength);

    /// <summary>The player's guild is another one, or another than it was.</summary>
    public static readonly GameEvent LevelMsg_OnChangeGuildInfo = new(GameMessage.LevelMsg_OnChangeGuildInfo);

    /// <summary>Scripts say as whom the player is in the world.</summary>
    public static readonly GameEvent<string?> GameLoginEnterLobby = new(GameMessage.GameLoginEnterLobby);

    /// <summary>A step of a voice message has failed; what the service says.</summary>
    public static readonly GameEvent<int> OnMessagErrorNotify = new(GameMessage.OnMessagErrorNotify);

    /// <summary>
    /// A voice message is recorded and at the service: a number, 0 when that went well. Or the service has written down what is said
    /// in one: the text, empty when it can't.
    /// </summary>
    public static readonly GameEvent<object> OnMessageResultNotify = new(GameMessage.OnMessageResultNotify);

    public static readonly GameEvent<int> OnMessagDownloadEndNotify = new(GameMessage.OnMessagDownloadEndNotify);

    public static readonly GameEvent<OVTMessageData> OnMessageGetLengthNotify = new(GameMessage.OnMessageGetLengthNotify);

    public static readonly GameEvent<int> OnMessagePlayingNotify = new(GameMessage.OnMessagePlayingNotify);

    public static readonly GameEvent<int> OnMessagePlayEndNotify = new(GameMessage.OnMessagePlayEndNotify);

    /// <summary>Something about voices for the log.</summary>
    public static readonly GameEvent<string> OnMessagePanelLogNotify = new(GameMessage.OnMessagePanelLogNotify);

    /// <summary>Who is there, by their ids.</summary>
    public static readonly GameEvent<Dictionary<string, MemberVoiceInfo>> OnRefreshMemberInfoNotify =
        new(GameMessage.OnRefreshMemberInfoNotify);

    public static readonly GameEvent MailMsg_Refresh_Msg = new(GameMessage.MailMsg_Refresh_Msg);

    /// <summary>Whether a letter can be read, or something taken out of one.</summary>
    public static readonly GameEvent<bool> MailMsg_Exist_NoRead = new(GameMessage.MailMsg_Exist_NoRead);
}
