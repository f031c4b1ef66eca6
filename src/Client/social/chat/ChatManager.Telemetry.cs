using System.Globalization;

namespace Game;

// Data that the chat service logs with each line. Other players don't receive this data.
public sealed partial class ChatManager
{
    /// <summary>Joins the values that describe a line and its sender, each followed by a |.</summary>
    /// <param name="receiver">Empty for a line in a channel.</param>
    public static string GetQlogXMLString(ChatMsg line, string receiver)
    {
        var login = ServerManager.Instance.JsonLoginInfo;
        var client = login?.ClientInfo;
        var friends = FriendsManager.GetInstance();
        var partner = friends.FindPersonInfo(receiver);
        object?[] values =
        [
            1, client?.dtEventTime, client?.vGameAppid, login?.OpenId, client?.PlatID ?? 0, login?.ChannelId ?? 0, client?.iZoneAreaID ?? 0,
            client?.ClientVersion, "", GDeviceU3DInterface.GetLocalHostIp(), line.FromUserID, line.FromUserName,
            GameApp.Instance.UnitManager.Self?.Data?.Prop[ValueType.PropNewLevel] ?? 0,
            GuildManager.Instance.GetGuildId(), GuildManager.Instance.GetGuildName(), "",
            line.IsChannel ? 0 : receiver, line.IsChannel ? 0 : partner?.Name, partner?.Level ?? 0, GetQlogChatTypeByChannel(line.Type),
            GetQlogFilterString(line.Content), "", line.ContentType == ChatContentType.AUDIO ? 1 : 0, friends.IsMyFriend(receiver) ? 1 : 0, 0,
            line.Type == ChatChannelType.Recruit ? 1 : 0,
        ];
        return string.Concat(values.Select(static value => Convert.ToString(value, CultureInfo.InvariantCulture)?.Replace("|", "") + "|"));
    }

    static string GetQlogFilterString(string text) => string.Concat(text.Split('|', '\n', '\r', ' ', '\t'));

    static int GetQlogChatTypeByChannel(ChatChannelType type) => type switch
    {
        ChatChannelType.World => 1,
        ChatChannelType.Private => 2,
        ChatChannelType.Team => 3,
        ChatChannelType.Union => 4,
        ChatChannelType.Recruit => 99,
        _ => 0,
    };
}
