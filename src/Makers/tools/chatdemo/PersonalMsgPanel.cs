/*
 * Sends private messages, requests their history and asks for the ban time, through the chat
 * client that the panels share. ShowSent only reports whether a request went out; the acks,
 * messages and ban time arrive later in callbacks. OnWake creates the controls that ClearContent
 * resets, so it has to run first.
 */
using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>Exchanges private messages with another user.</summary>
public sealed class PersonalMsgPanel : ChatMsgPanel
{
    Field receiver = null!;

    protected override string AckText => "已接收到服务器发送的 Ack 消息\n";

    protected override string VoicePrefix => "A ";

    /// <summary>
    /// Messages missed during a lost connection share this box with offline ones, and only the
    /// label in each line tells them apart.
    /// </summary>
    protected override UnconstrainedTextContainer MissedOutput => HistoryOutput;

    public override void ClearContent()
    {
        base.ClearContent();
        receiver.Text = "";
    }

    protected override bool IsForThisPanel(uint toType) => toType == 0;

    protected override void OnWake()
    {
        receiver = AddField("ToUidInputField", "Receiver");
        AddButton("Am I banned?", () => ShowSent("已发送查询禁言时间请求", Client.Messages.SendForbidTimeReq()));
        NextRow();
        AddMessageRow("MsgInputField",
            () => ShowSent("已向指定用户发送信息",
                Client.Messages.SendPersonalMsgInfo(receiver.Text, Message.Text, areaId: 0, OnAck, extra: "", Kind)),
            () => ShowSent("已请求指定用户的历史消息", Client.Messages.GetHistoryPersonalMsgInfo(receiver.Text, HistoryLength)));
        AddOutputs("ReceiveFromUsrMessage", "OfflineMsg");
        Client.Messages.forbidTimeRspDelegate += OnForbidTime;
    }

    void OnForbidTime(ForbidTimeRsp answer) => LiveOutput.AddText($"查询禁言时间返回值: {answer.Result},{answer.Time}\n");
}
