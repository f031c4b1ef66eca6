using chat.client;
using Engine;

namespace Game;

// The test without an end: one account says line after line, at random times, to a user, a guild and all others.
public sealed partial class TestPanel
{
    const string GuildChannel = "Guild";

    readonly TestText[] texts = [new("1"), new("2"), new("3")];
    bool isAutoSending;

    /// <summary>Frames until the next line.</summary>
    int wait;

    /// <summary>It rests while another panel is open.</summary>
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
        LogIn(Login("Master"), "已向 CS 发送测试用账号登录消息。", () => isAutoSending = true);
    }

    void SendNext(int kind)
    {
        if (kind == 0 && receiver.Text.Length == 0 || texts[kind].NextLine() is not { } line)
            return;
        bool isSent = kind switch
        {
            0 => SendToUser(line),
            1 => Client.Messages.SendChannelMsgInfo(1, GuildChannel, line, null, "", MsgType.KMsgTypeText),
            _ => SendToChannel(line),
        };
        string[] names = ["ChatPersonal", "ChatChannel", "ChatWorld"];
        AddSent($"{names[kind]}: {line}\t<b>Res:</b>{isSent}\n");
    }

    /// <summary>Lines to say, over and over again.</summary>
    sealed class TestText(string question)
    {
        string[] lines = [];
        int next;

        /// <summary>Until it is there, nothing is said.</summary>
        public void Load()
        {
            (lines, next) = ([], 0);
            TestServices.FetchText(question, text => lines = text.Split('\n', StringSplitOptions.RemoveEmptyEntries));
        }

        public string? NextLine() => lines.Length == 0 ? null : lines[next++ % lines.Length];
    }
}
