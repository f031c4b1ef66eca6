using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>Exchanges private messages with another user.</summary>
public sealed class PersonalMsgPanel : ChatMsgPanel
{
    Field receiver = null!;

    protected override string Arrived => "已接收到服务器发送的 Ack 消息\n";

    protected override string Recording => "A ";

    protected override UnconstrainedTextContainer Missed => Earlier;

    public override void ClearContent()
    {
        base.ClearContent();
        receiver.Text = "";
    }

    protected override bool IsMine(uint toType) => toType == 0;

    protected override void OnWake()
    {
        receiver = AddField("ToUidInputField", "To whom?");
        AddButton("Am I banned?", () => Tell("已发送查询禁言时间请求", Client.Messages.SendForbidTimeReq()));
        NextRow();
        AddLine("MsgInputField",
            () => Tell("已向指定用户发送信息", Client.Messages.SendPersonalMsgInfo(receiver.Text, Message.Text, 0, OnAck, "", Kind)),
            () => Tell("已请求指定用户的历史消息", Client.Messages.GetHistoryPersonalMsgInfo(receiver.Text, HistoryLength)));
        AddOutputs("ReceiveFromUsrMessage", "OfflineMsg");
        Client.Messages.forbidTimeRspDelegate += OnForbidTime;
    }

    void OnForbidTime(ForbidTimeRsp answer) => Live.AddText($"查询禁言时间返回值: {answer.Result},{answer.Time}\n");
}
