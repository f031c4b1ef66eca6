namespace Game;

// Channels and lines for scripts.
public sealed partial class ChatManager
{
    /// <summary>For scripts: seconds until the player may change the world channel.</summary>
    public int ChangeWorldChannelRemainingTime { get; set; }

    public static int SortChannel(BaseChatMsg a, BaseChatMsg b) => a.Type < b.Type ? -1 : 1;

    /// <returns>A text id; -1 if there is none.</returns>
    public static int GetChannelName(ChatChannelType type) => type switch
    {
        ChatChannelType.World => 51010,
        ChatChannelType.Current => 51011,
        ChatChannelType.Team => 51012,
        ChatChannelType.Private => 51013,
        ChatChannelType.Union => 51014,
        ChatChannelType.System => 51045,
        ChatChannelType.Recruit => 10302026,
        _ => -1,
    };

    /// <summary>A shorter name, for the small chat.</summary>
    /// <inheritdoc cref="GetChannelName"/>
    public static int GetMiniChannelName(ChatChannelType type) => type switch
    {
        ChatChannelType.World => 10300044,
        ChatChannelType.Current => 10300045,
        ChatChannelType.Team => 10300046,
        ChatChannelType.Private => 10300047,
        ChatChannelType.System => 10300048,
        ChatChannelType.Union => 10300120,
        _ => -1,
    };

    /// <returns>The local time.</returns>
    public static DateTime ConvertLongToDateTime(ulong milliseconds) => DateTime.UnixEpoch.AddMilliseconds(milliseconds).ToLocalTime();

    public static bool IsBlockedUser(string roleId) => FriendsManager.GetInstance().IsBlocked(roleId);

    /// <returns>-1 if there is no channel of that kind.</returns>
    public int GetChannelIndex(BaseChatMsg target) => BaseMsgs.FindIndex(channel => channel.Type == target.Type);

    /// <summary>Adds the author of a line to the chat partners.</summary>
    public void UpdateChatTarget(ChatMsg line)
    {
        if (BaseMsgs.Exists(other => (other.IsChannel, other.DisplayName) == (line.IsChannel, line.DisplayName)))
            return;
        var target = new BaseChatMsg
        {
            DisplayName = line.DisplayName, IsChannel = line.IsChannel, ChannelType = line.ChannelType,
            FromUserID = line.FromUserID, FromUserName = line.FromUserName,
        };
        BaseMsgs.Add(target);
        GameEvents.LevelMsg_NewChatTarget.Raise(target);
    }
}
