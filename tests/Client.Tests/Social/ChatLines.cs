using chat.client;

namespace Game.Tests;

/// <summary>Sends lines of text to the chat service, without the options that most tests don't need.</summary>
static class ChatLines
{
    /// <param name="user">The receiver's id at the chat service.</param>
    public static bool SendText(this MessageManager messages, string user, string text, Action<MsgDataServerAck>? onResponse = null) =>
        messages.SendPersonalMsgInfo(user, text, areaId: 0, onResponse, extra: "", MsgType.KMsgTypeText);

    public static bool SendTextToChannel(
        this MessageManager messages, uint channelType, string channel, string text, Action<MsgDataServerAck>? onResponse = null) =>
        messages.SendChannelMsgInfo(channelType, channel, text, onResponse, extra: "", MsgType.KMsgTypeText);
}
