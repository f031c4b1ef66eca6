using Tovrin;

namespace Game;

public static partial class GameEvents
{
    /// <summary>Lines were added, changed or removed. False if they aren't in the selected channel.</summary>
    public static readonly GameEvent<bool> LevelMsg_NewChatMessage = new(GameMessage.LevelMsg_NewChatMessage);

    /// <summary>Carries how many lines were added to the selected channel.</summary>
    public static readonly GameEvent<int> LevelMsg_ShowChatMessageNum = new(GameMessage.LevelMsg_ShowChatMessageNum);

    /// <summary>A new line in the team's chat.</summary>
    public static readonly GameEvent<ChatMsg> LevelMsg_NewTeamChatMessage = new(GameMessage.LevelMsg_NewTeamChatMessage);

    public static readonly GameEvent<BaseChatMsg> LevelMsg_NewChatTarget = new(GameMessage.LevelMsg_NewChatTarget);

    /// <summary>Another channel or partner is selected, because the previous one was removed.</summary>
    public static readonly GameEvent<BaseChatMsg> LevelMsg_ChannelChangeMessage = new(GameMessage.LevelMsg_ChannelChangeMessage);

    public static readonly GameEvent<BaseChatMsg> LevelMsg_RemoveChatTarget = new(GameMessage.LevelMsg_RemoveChatTarget);
    public static readonly GameEvent LevelMsg_RefreshMessageList = new(GameMessage.LevelMsg_RefreshMessageList);

    /// <summary>The number of seconds until the player may write again has changed. Always carries true.</summary>
    public static readonly GameEvent<bool> LevelMsg_OnChatTalkTime = new(GameMessage.LevelMsg_OnChatTalkTime);

    /// <summary>A player in the same room has written a line, which is shown in a speech bubble.</summary>
    public static readonly GameEvent<Server_Chat_Ntf> LevelMsg_OnTopMessage = new(GameMessage.LevelMsg_OnTopMessage);

    /// <summary>Carries the changed player; null if several players may have changed.</summary>
    public static readonly GameEvent<FriendInfo?> LevelMsg_OnRefreshFriendsList = new(GameMessage.LevelMsg_OnRefreshFriendsList);

    /// <summary>The result of a search by name; null if there is no such player.</summary>
    public static readonly GameEvent<FriendInfo?> LevelMsg_OnSearchFriend = new(GameMessage.LevelMsg_OnSearchFriend);

    /// <summary>The requested player; without a name if the id is unknown.</summary>
    public static readonly GameEvent<FriendInfo> LevelMsg_OnSearchPersonInfo = new(GameMessage.LevelMsg_OnSearchPersonInfo);

    /// <summary>The requested player in the dungeon; null if the id is unknown.</summary>
    public static readonly GameEvent<FriendInfo?> LevelMsg_OnDungeonChatPerson = new(GameMessage.LevelMsg_OnDungeonChatPerson);

    /// <summary>A friend request was answered. Carries the character's id.</summary>
    public static readonly GameEvent<string> LevelMsg_OnDeleteApplication = new(GameMessage.LevelMsg_OnDeleteApplication);

    public static readonly GameEvent<Server_SendApplicationRsp> LevelMsg_OnSendApplicationRsp =
        new(GameMessage.LevelMsg_OnSendApplicationRsp);

    /// <summary>True for a new friend request; false when none is left.</summary>
    public static readonly GameEvent<bool> LevelMsg_OnApplicationNotify = new(GameMessage.LevelMsg_OnApplicationNotify);

    /// <summary>There is a new friend. Carries the number of friends.</summary>
    public static readonly GameEvent<int> AddFriends = new(GameMessage.AddFriends);

    /// <summary>All friends have been received. Carries their number.</summary>
    public static readonly GameEvent<int> GetCurrentFriendsNum = new(GameMessage.GetCurrentFriendsNum);

    /// <summary>The player's level has changed, and with it the maximum number of friends. Carries the level.</summary>
    public static readonly GameEvent<int> LevelMsg_OnUpdateFriendsListMaxLength =
        new(GameMessage.LevelMsg_OnUpdateFriendsListMaxLength);

    /// <summary>The player's guild has changed.</summary>
    public static readonly GameEvent LevelMsg_OnChangeGuildInfo = new(GameMessage.LevelMsg_OnChangeGuildInfo);

    /// <summary>Raised by scripts to start the voice service. Carries the player's character id.</summary>
    public static readonly GameEvent<string?> GameLoginEnterLobby = new(GameMessage.GameLoginEnterLobby);

    /// <summary>A step of a voice message has failed. Carries the service's error code.</summary>
    public static readonly GameEvent<int> OnMessagErrorNotify = new(GameMessage.OnMessagErrorNotify);

    /// <summary>
    /// After a recording, carries the result as a number, 0 for success. After a transcription, carries the text, which is empty if the
    /// transcription failed.
    /// </summary>
    public static readonly GameEvent<object> OnMessageResultNotify = new(GameMessage.OnMessageResultNotify);

    /// <summary>The download of a voice message has ended. Carries the service's result, 0 for success.</summary>
    public static readonly GameEvent<int> OnMessagDownloadEndNotify = new(GameMessage.OnMessagDownloadEndNotify);

    public static readonly GameEvent<OVTMessageData> OnMessageGetLengthNotify = new(GameMessage.OnMessageGetLengthNotify);

    /// <summary>A voice message starts to play. Always carries 0.</summary>
    public static readonly GameEvent<int> OnMessagePlayingNotify = new(GameMessage.OnMessagePlayingNotify);

    /// <summary>A voice message isn't playing any more. Carries the service's result, 0 for success.</summary>
    public static readonly GameEvent<int> OnMessagePlayEndNotify = new(GameMessage.OnMessagePlayEndNotify);

    /// <summary>A log message about voice chat.</summary>
    public static readonly GameEvent<string> OnMessagePanelLogNotify = new(GameMessage.OnMessagePanelLogNotify);

    /// <summary>The members of the voice room, by user id.</summary>
    public static readonly GameEvent<Dictionary<string, MemberVoiceInfo>> OnRefreshMemberInfoNotify =
        new(GameMessage.OnRefreshMemberInfoNotify);

    public static readonly GameEvent MailMsg_Refresh_Msg = new(GameMessage.MailMsg_Refresh_Msg);

    /// <summary>Whether there are unread letters or attachments to take.</summary>
    public static readonly GameEvent<bool> MailMsg_Exist_NoRead = new(GameMessage.MailMsg_Exist_NoRead);
}
