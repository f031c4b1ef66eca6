using chat.base_define;
using chat.client;

namespace Game;

/// <summary>
/// Joins and leaves channels directly at the service, for testing. In the game, the servers decide who is in which channel.
/// </summary>
[NotReplaceable]
public sealed class ChannelManager(ChatClientManager client)
{
    const uint LastChannelType = 32;

    Action<ChannelChangeMemberRsp>? joined;
    Action<ChannelChangeMemberRsp>? left;

    /// <param name="onResponse">Replaces the callback of an earlier request.</param>
    /// <returns>False if there is no such kind of channel, or no connection.</returns>
    public bool LoginChannel(uint channelType, string channel, Action<ChannelChangeMemberRsp> onResponse)
    {
        joined = onResponse;
        return Change(channelType, channel, ChannelModifyType.KChannelModifyTypeAdd);
    }

    /// <inheritdoc cref="LoginChannel"/>
    public bool LogoutChannel(uint channelType, string channel, Action<ChannelChangeMemberRsp> onResponse)
    {
        left = onResponse;
        return Change(channelType, channel, ChannelModifyType.KChannelModifyTypeDel);
    }

    internal void Handle(ChannelChangeMemberRsp response) =>
        (response.ChangeType == ChannelModifyType.KChannelModifyTypeAdd ? joined : left)?.Invoke(response);

    bool Change(uint channelType, string channel, ChannelModifyType change) => channelType <= LastChannelType
        && client.Send(CmdClientProtoId.KChatClientChannelChangeMemberReq, new ChannelChangeMemberReq
        {
            Appid = client.AppId, ChannelType = channelType, Cid = channel, ChangeType = change, ChangeIdList = { client.Uid },
        });
}
