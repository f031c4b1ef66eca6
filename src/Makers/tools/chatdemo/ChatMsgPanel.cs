using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>Base of the panels that send lines, and show what others say.</summary>
public abstract class ChatMsgPanel : ChatDemoPanel
{
    protected const uint HistoryLength = 10;

    Output answer = null!;
    Choice kind = null!;

    /// <summary>How often the service has begun to listen since the login: more than once if the line was lost.</summary>
    int listened;

    /// <summary>What was said before.</summary>
    UnconstrainedTextContainer earlier = null!;

    protected Field Message { get; private set; } = null!;

    protected MsgType Kind => kind.Index == 0 ? MsgType.KMsgTypeText : MsgType.KMsgTypeAudio;

    protected UnconstrainedTextContainer Live { get; private set; } = null!;

    public override void ClearContent()
    {
        Message.Text = answer.Text = "";
        Live.CleanTexts();
        earlier.CleanTexts();
        kind.Index = listened = 0;
    }

    /// <summary>Whether lines to this kind of receiver are shown here.</summary>
    protected abstract bool IsMine(uint toType);

    protected void AddLine(string field, Action send, Action askHistory)
    {
        Message = AddField(field, "What?", 400);
        kind = AddChoice("MsgTypeDropdown", ["Text", "Audio"]);
        AddButton("Send", send);
        AddButton("History", askHistory);
        NextRow();
    }

    protected void AddOutputs(string liveName, string earlierName)
    {
        answer = AddControl<Output>("ReceiveMessage", 400, OutputHeight);
        NextRow(OutputHeight);
        Live = AddControl<UnconstrainedTextContainer>(liveName, 600, OutputHeight);
        earlier = AddControl<UnconstrainedTextContainer>(earlierName, 600, OutputHeight);
        Client.Messages.resumed += () => listened++;
        Client.Messages.msgInfoListDelegate += OnList;
        Client.Messages.msgInfoDelegate += OnLine;
        Client.Messages.msgHistoryRspDelegate += OnHistory;
    }

    protected void OnAck(MsgDataServerAck ack) => answer.Text = "已接收到服务器发送的 Ack 消息\n"
        + (ack.Status == AckStatus.KOk ? $"Status: {ack.Status}\n" : $"Status: <color=#c03020>{ack.Status}</color>\n");

    static string Mark(MsgData line) => line.MsgType switch
    {
        MsgType.KMsgTypeText => "T ",
        MsgType.KMsgTypeAudio => "A ",
        _ => "",
    };

    void OnLine(MsgInfo line)
    {
        if (IsMine(line.ToType))
            Live.AddText($"{Mark(line.Data)}C: {line.Data.Content}\n");
    }

    void OnList(MsgInfoList list)
    {
        if (IsMine(list.ToType))
            Show(list.DataList, listened > 1 ? "断线" : "离线");
    }

    void OnHistory(MsgHistoryRsp history)
    {
        if (!IsMine(history.ToType))
            return;
        if (history.DataList.Count == 0)
            earlier.AddText("无历史消息\n");
        Show(history.DataList, "历史");
    }

    void Show(IEnumerable<MsgData> lines, string origin)
    {
        foreach (var line in lines)
            earlier.AddText($"{Mark(line)}{origin} <b>--></b>{line.Content}\n");
    }
}
