using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>Talks with one other user.</summary>
public sealed class PersonalMsgPanel : ChatMsgPanel
{
    Field receiver = null!;

    public override void ClearContent()
    {
        base.ClearContent();
        receiver.Text = "";
    }

    protected override bool IsMine(uint toType) => toType == 0;

    protected override void OnWake()
    {
        receiver = AddField("ToUidInputField", "To whom?");
        AddButton("Am I banned?", () => Client.Messages.SendForbidTimeReq());
        NextRow();
        AddLine("MsgInputField",
            () => Client.Messages.SendPersonalMsgInfo(receiver.Text, Message.Text, 0, OnAck, "", Kind),
            () => Client.Messages.GetHistoryPersonalMsgInfo(receiver.Text, HistoryLength));
        AddOutputs("ReceiveFromUsrMessage", "OfflineMsg");
        Client.Messages.forbidTimeRspDelegate += OnForbidTime;
    }

    void OnForbidTime(ForbidTimeRsp answer) => Live.AddText($"查询禁言时间返回值: {answer.Result},{answer.Time}\n");
}
