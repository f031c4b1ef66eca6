using chat.client;
using Engine.Kit;

namespace Game;

/// <summary>The base of panels that send messages and show received ones.</summary>
public abstract class ChatMsgPanel : ChatDemoPanel
{
    protected const uint HistoryLength = 10;

    Output sent = null!;
    Output response = null!;
    Choice kind = null!;

    /// <summary>
    /// How often the connection was established since the login. If it was more than once, the connection was lost in between.
    /// </summary>
    int connectionCount;

    protected Field Message { get; private set; } = null!;

    protected MsgType Kind => kind.Index == 0 ? MsgType.KMsgTypeText : MsgType.KMsgTypeAudio;

    protected UnconstrainedTextContainer LiveOutput { get; private set; } = null!;

    /// <summary>Shows older messages.</summary>
    protected UnconstrainedTextContainer HistoryOutput { get; private set; } = null!;

    /// <summary>The text to show when the service has confirmed a message.</summary>
    protected abstract string AckText { get; }

    /// <summary>The prefix of older voice messages.</summary>
    protected abstract string VoicePrefix { get; }

    /// <summary>Shows the messages that arrived while the connection was lost.</summary>
    protected abstract UnconstrainedTextContainer MissedOutput { get; }

    public override void ClearContent()
    {
        Message.Text = sent.Text = response.Text = "";
        LiveOutput.CleanTexts();
        HistoryOutput.CleanTexts();
        kind.Index = connectionCount = 0;
    }

    /// <summary>Whether this panel shows messages to this type of receiver.</summary>
    protected abstract bool IsForThisPanel(uint toType);

    protected void AddMessageRow(string field, Action send, Action requestHistory)
    {
        Message = AddField(field, "Message", 400);
        kind = AddChoice("MsgTypeDropdown", ["Text", "Audio"]);
        AddButton("Send", send);
        AddButton("History", requestHistory);
        NextRow();
    }

    protected void AddOutputs(string liveName, string historyName)
    {
        sent = AddControl<Output>("SendMessage", 600, OutputHeight);
        response = AddControl<Output>("ReceiveMessage", 600, OutputHeight);
        NextRow(OutputHeight);
        LiveOutput = AddControl<UnconstrainedTextContainer>(liveName, 600, OutputHeight);
        HistoryOutput = AddControl<UnconstrainedTextContainer>(historyName, 600, OutputHeight);
        Client.Messages.resumed += () => connectionCount++;
        Client.Messages.msgInfoListDelegate += OnList;
        Client.Messages.msgInfoDelegate += OnMessage;
        Client.Messages.msgHistoryRspDelegate += OnHistory;
    }

    /// <summary>Shows whether a request was sent. The response arrives later.</summary>
    protected void ShowSent(string request, bool isSent) => sent.Text = $"{request}\n消息的返回值为：{isSent}";

    protected void OnAck(MsgDataServerAck ack) => response.Text = AckText
        + (ack.Status == AckStatus.KOk ? $"Status: {ack.Status}\n" : $"Status: <color=#c03020>{ack.Status}</color>\n");

    static string Mark(MsgData line, string voicePrefix) => line.MsgType switch
    {
        MsgType.KMsgTypeText => "T ",
        MsgType.KMsgTypeAudio => voicePrefix,
        _ => "",
    };

    void OnMessage(MsgInfo received)
    {
        if (IsForThisPanel(received.ToType))
            LiveOutput.AddText($"{Mark(received.Data, "A ")}C: {received.Data.Content}\n");
    }

    void OnList(MsgInfoList list)
    {
        if (!IsForThisPanel(list.ToType))
            return;
        if (connectionCount > 1)
            Show(MissedOutput, list.DataList, "断线"); // the connection was lost
        else
            Show(HistoryOutput, list.DataList, "离线"); // the user was offline
    }

    void OnHistory(MsgHistoryRsp history)
    {
        if (!IsForThisPanel(history.ToType))
            return;
        if (history.DataList.Count == 0)
            HistoryOutput.AddText("无历史消息\n"); // there are no older messages
        Show(HistoryOutput, history.DataList, "历史"); // older messages
    }

    void Show(UnconstrainedTextContainer into, IEnumerable<MsgData> lines, string origin)
    {
        foreach (var line in lines)
            into.AddText($"{Mark(line, VoicePrefix)}{origin} <b>--></b>{line.Content}\n");
    }
}
