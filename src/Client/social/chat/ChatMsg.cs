using System.Text.Json;

namespace Game;

/// <summary>How a line came here.</summary>
[ForScripts]
public enum ChatMsgType
{
    /// <summary>It was written just now.</summary>
    NORMAL,

    /// <summary>The chat service says it itself.</summary>
    SYSTEM,

    /// <summary>It was written while the player was away.</summary>
    OFFLINE,

    HISTORY,

    /// <summary>It was written while the connection was lost.</summary>
    RECONNECT,

    /// <summary>No line, but the time between two.</summary>
    TIME,
}

/// <summary>What a line holds. The service knows the first four.</summary>
[ForScripts]
public enum ChatContentType
{
    ROOT,
    TEXT,
    AUDIO,
    PICTURE,
    NPC,
    NPC_QUESTION,
    NPC_ANSWER,
    SYSTEM,
}

/// <summary>A line of the chat, with the channel or partner that it belongs to.</summary>
[ForScripts]
public sealed class ChatMsg : BaseChatMsg
{
    public bool Read { get; set; }

    /// <summary>By which the service knows it; 0: it doesn't.</summary>
    public ulong Mid { get; internal set; }

    public ChatContentType ContentType { get; set; }

    public string Content { get; set; } = "";

    public ChatMsgType MsgType { get; set; }

    /// <summary>Milliseconds since 1970, UTC.</summary>
    public ulong CreateTime { get; set; }

    /// <summary>Of who has written it.</summary>
    public string HeadIcon { get; set; } = "";

    public int HeadFrame { get; set; }

    public ChatSystemMessage? SystemContent { get; set; }

    /// <summary>What one of the people has said, who aren't players.</summary>
    public NPCChatContent? NpcChatMsg { get; set; }

    /// <summary>Of what one of the people can be asked: the page that is open, from 1.</summary>
    public int NpcQuestionPage { get; set; }

    /// <summary>What is to be heard, when it was spoken.</summary>
    public OVTMessageData? VoiceMsg { get; set; }

    /// <summary>The team that looks for others: all that is said in the channel for that.</summary>
    public ChatRecruitMsg? RecruitMsg { get; set; }
}

/// <summary>A team looks for others. The names are the keys on the wire.</summary>
/// <param name="Num">How many it has.</param>
/// <param name="CreateTime">Together with the team it tells whether two lines are about the same.</param>
[ForScripts]
public sealed record ChatRecruitMsg(string TeamId, int Id, int Num, int Difficulty, int PersonId, ulong CreateTime)
{
    internal static ChatRecruitMsg? Parse(string text)
    {
        try
        {
            return JsonSerializer.Deserialize<ChatRecruitMsg>(text) is { TeamId: not null } call ? call : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    public override string ToString() => JsonSerializer.Serialize(this);
}

/// <summary>What the game says itself: a kind, and what it takes to put it into words.</summary>
[ForScripts]
public sealed record ChatSystemMessage(int Type, int Para, int Value, string Extra, string Extra2);

/// <summary>Travels with each line as JSON.</summary>
/// <param name="qlog">For the service only, which passes on the others.</param>
sealed record ChatMsgExtra(string? FromUserName, string? HeadIcon, int HeadFrame, string? qlog)
{
    static readonly ChatMsgExtra nothing = new(null, null, 0, null);

    public static ChatMsgExtra Parse(string text)
    {
        try
        {
            return text.Length == 0 ? nothing : JsonSerializer.Deserialize<ChatMsgExtra>(text) ?? nothing;
        }
        catch (JsonException)
        {
            return nothing; // The line can be read without it.
        }
    }

    public override string ToString() => JsonSerializer.Serialize(this);
}
