using chat.client;
using Engine;

namespace Game;

// The endless test: an account sends messages at random times to a user, a guild and a public channel.
public sealed partial class TestPanel
{
    const string GuildChannel = "Guild";

    /// <summary>The messages for the user, the guild and the public channel. The numbers are requests to the text server.</summary>
    readonly TestText[] texts = [new("1"), new("2"), new("3")];
    bool isAutoSending;

    /// <summary>The number of frames until the next message.</summary>
    int wait;

    /// <summary>Pauses while another panel is open.</summary>
    protected override void OnFrame()
    {
        if (!isAutoSending || wait-- > 0)
            return;
        SendNext(Dice.Range(0, texts.Length));
        wait = Dice.Range(30, 150);
    }

    void StartAutoSend()
    {
        foreach (var text in texts)
            text.Load();
        LogIn(LoginRequest("Master"), "已向 CS 发送测试用账号登录消息。", () => isAutoSending = true);
    }

    void SendNext(int kind)
    {
        if (kind == 0 && receiver.Text.Length == 0 || texts[kind].NextLine() is not { } line)
            return;
        bool isSent = kind switch
        {
            0 => SendToUser(line),
            1 => Client.Messages.SendChannelMsgInfo(
                channelType: 1, GuildChannel, line, answered: null, extra: "", MsgType.KMsgTypeText),
            _ => SendToChannel(line),
        };
        string[] names = ["ChatPersonal", "ChatChannel", "ChatWorld"];
        AddSent($"{names[kind]}: {line}\t<b>Res:</b>{isSent}\n");
    }

    /// <summary>The messages to send, repeated endlessly.</summary>
    sealed class TestText(string request)
    {
        string[] lines = [];
        int next;

        /// <summary>No messages are sent until the text has arrived.</summary>
        public void Load()
        {
            (lines, next) = ([], 0);
            TestServices.FetchText(request, text => lines = text.Split('\n', StringSplitOptions.RemoveEmptyEntries));
        }

        public string? NextLine() => lines.Length == 0 ? null : lines[next++ % lines.Length];
    }
}
