/*
 * Adapts the shared message panel to channels: it supplies the texts, the message filter and the
 * calls that send a message or fetch history.
 */
namespace Game;

/// <summary>Sends and shows messages in a channel.</summary>
public sealed class ChannelMsgPanel : ChatMsgPanel
{
    protected override string AckText => "已接收到服务器发送的“发送成功”消息\n";

    protected override string VoicePrefix => "C ";

    protected override UnconstrainedTextContainer MissedOutput => LiveOutput;

    /// <summary>
    /// Type 0 is rejected and any other value accepted, whichever channel type is selected.
    /// </summary>
    protected override bool IsForThisPanel(uint toType) => toType != 0;

    protected override void OnWake()
    {
        var type = AddChoice("CnlTypeDropdown", ChannelTypes);
        var channel = AddField("CnlCidInputField", "Channel");
        NextRow();
        // Both lambdas read the controls when they run, so they use the current channel.
        AddMessageRow("MessageInputField",
            () => Client.Messages.SendChannelMsgInfo(ToType(type), channel.Text, Message.Text, OnAck, extra: "", Kind),
            () => Client.Messages.GetHistoryChannelMsgInfo(ToType(type), channel.Text, HistoryLength));
        AddOutputs("GuildMessage", "OfflineGuildMsg");
    }
}
