using chat.base_define;
using chat.client;

namespace Game;

/// <summary>
/// Joins and leaves channels at the service itself. The game never does, as its servers say who belongs where: this is for trying
/// the service out.
/// </summary>
[NotReplaceable]
public sealed class ChannelManager(ChatClientManager client)
{
    const uint LastChannelType = 32;

    Action<ChannelChangeMemberRsp>? joined;
    Action<ChannelChangeMemberRsp>? left;

    /// <param name="answered">Takes the place of whoever waits for an earlier answer.</param>
    /// <returns>False when there is no such kind of channel, or no service.</returns>
    public bool LoginChannel(uint channelType, string channel, Action<ChannelChangeMemberRsp> answered)
    {
        joined = answered;
        return Change(channelType, channel, ChannelModifyType.KChannelModifyTypeAdd);
    }

    /// <inheritdoc cref="LoginChannel"/>
    public bool LogoutChannel(uint channelType, string channel, Action<ChannelChangeMemberRsp> answered)
    {
        left = answered;
        return Change(channelType, channel, ChannelModifyType.KChannelModifyTypeDel);
    }

    internal void Hear(ChannelChangeMemberRsp answer) =>
        (answer.ChangeType == ChannelModifyType.KChannelModifyTypeAdd ? joined : left)?.Invoke(answer);

    bool Change(uint channelType, string channel, ChannelModifyType change) => channelType <= LastChannelType
        && client.Send(CmdClientProtoId.KChatClientChannelChangeMemberReq, new ChannelChangeMemberReq
        {
            Appid = client.AppId, ChannelType = channelType, Cid = channel, ChangeType = change, ChangeIdList = { client.Uid },
        });
}
