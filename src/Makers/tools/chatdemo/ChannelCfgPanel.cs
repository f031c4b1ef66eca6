/*
 * Sends requests to join or leave the channel given by a type and an ID. The log shows whether the
 * request was sent, and the callback shows the server's answer.
 */
using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>Joins and leaves channels.</summary>
public sealed class ChannelCfgPanel : ChatDemoPanel
{
    Choice type = null!;
    Field channel = null!;
    Output log = null!;

    /// <summary>
    /// Needs the controls that OnWake creates.
    /// </summary>
    public override void ClearContent()
    {
        log.Text = channel.Text = "";
        type.Index = 0;
    }

    protected override void OnWake()
    {
        type = AddChoice("CnlTypeDropdown", ChannelTypes);
        channel = AddField("CnlCidInputField", "Channel");
        AddButton("Join", () => ShowSent(Client.Channels.LoginChannel(ToType(type), channel.Text, answer => Show("加入", answer))));
        AddButton("Leave", () => ShowSent(Client.Channels.LogoutChannel(ToType(type), channel.Text, answer => Show("离开", answer))));
        NextRow();
        log = AddControl<Output>("CnlLogMessage", 600, OutputHeight);
    }

    /// <summary>
    /// Appends, so an answer that is already in the log stays readable.
    /// </summary>
    void ShowSent(bool isSent) => log.Text += $"<b>Res:</b>{isSent}";

    /// <summary>
    /// Replaces the whole log, so only the latest answer remains, with anything that ShowSent
    /// appends after it.
    /// </summary>
    void Show(string change, ChannelChangeMemberRsp answer) => log.Text =
        $"已接收到{change}频道消息:{answer.Result}\n<b>Appid:</b>{answer.Appid}\n<b>ChangeType:</b>{answer.ChangeType}\n"
        + $"<b>ChannelType:</b>{answer.ChannelType}\n<b>Cid:</b>{answer.Cid}\n";
}
