using System.Text.Json;

namespace Game;

/// <summary>Where a chat line comes from.</summary>
[ForScripts]
public enum ChatMsgType
{
    /// <summary>Just written.</summary>
    NORMAL,

    /// <summary>A message from the chat service, or a notice that is only shown in the small chat.</summary>
    SYSTEM,

    /// <summary>Written while the player was offline.</summary>
    OFFLINE,

    HISTORY,

    /// <summary>Written while the connection was lost.</summary>
    RECONNECT,

    /// <summary>Not a line, but the time between two lines.</summary>
    TIME,
}

/// <summary>The type of a line's content. The service knows the first four.</summary>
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

/// <summary>A line and its channel or partner.</summary>
[ForScripts]
public sealed class ChatMsg : BaseChatMsg
{
    public bool Read { get; set; }

    /// <summary>The line's id at the service; 0 if it wasn't sent there.</summary>
    public ulong Mid { get; internal set; }

    public ChatContentType ContentType { get; set; }

    public string Content { get; set; } = "";

    public ChatMsgType MsgType { get; set; }

    /// <summary>Milliseconds since 1970, UTC.</summary>
    public ulong CreateTime { get; set; }

    /// <summary>The author's portrait.</summary>
    public string HeadIcon { get; set; } = "";

    public int HeadFrame { get; set; }

    public ChatSystemMessage? SystemContent { get; set; }

    /// <summary>The content of a line that an NPC has said.</summary>
    public NPCChatContent? NpcChatMsg { get; set; }

    /// <summary>The open page of the questions to an NPC, from 1.</summary>
    public int NpcQuestionPage { get; set; }

    /// <summary>The recording of a voice message.</summary>
    public OVTMessageData? VoiceMsg { get; set; }

    /// <summary>The content of a recruitment post.</summary>
    public ChatRecruitMsg? RecruitMsg { get; set; }
}

/// <summary>A team's recruitment post. The names are the keys of its JSON.</summary>
/// <param name="Id">Always 0, like the difficulty and the person's id.</param>
/// <param name="Num">The number of members.</param>
/// <param name="CreateTime">Together with the team's id, it identifies the post.</param>
[ForScripts]
public sealed record ChatRecruitMsg(string TeamId, int Id, int Num, int Difficulty, int PersonId, ulong CreateTime)
{
    internal static ChatRecruitMsg? Parse(string text)
    {
        try
        {
            return JsonSerializer.Deserialize<ChatRecruitMsg>(text) is { TeamId: not null } post ? post : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    public override string ToString() => JsonSerializer.Serialize(this);
}

/// <summary>A message from the game itself: its type and the values for its text.</summary>
[ForScripts]
public sealed record ChatSystemMessage(int Type, int Para, int Value, string Extra, string Extra2);

/// <summary>Additional data of a line, sent as JSON.</summary>
/// <param name="qlog">Only for the service. It isn't sent to other players.</param>
sealed record ChatMsgExtra(string? FromUserName, string? HeadIcon, int HeadFrame, string? qlog)
{
    static readonly ChatMsgExtra nothing = new(FromUserName: null, HeadIcon: null, HeadFrame: 0, qlog: null);

    public static ChatMsgExtra Parse(string text)
    {
        try
        {
            return text.Length == 0 ? nothing : JsonSerializer.Deserialize<ChatMsgExtra>(text) ?? nothing;
        }
        catch (JsonException)
        {
            return nothing; // The line is readable without the additional data.
        }
    }

    public override string ToString() => JsonSerializer.Serialize(this);
}
