namespace Game;

/// <summary>The kinds of channels, in the order of channel lists.</summary>
[ForScripts]
public enum ChatChannelType
{
    None,
    World,

    /// <summary>All players in the same room.</summary>
    Current,

    /// <summary>The guild's channel.</summary>
    Union,

    Team,
    Private,
    Recruit,

    /// <summary>Messages from the game itself.</summary>
    System,
}

/// <summary>A channel or a private chat partner.</summary>
[ForScripts]
public class BaseChatMsg
{
    /// <summary>The channel's id at the service, or the partner's character id. The lines are stored under the same key.</summary>
    public string DisplayName { get; set; } = "";

    public bool IsChannel { get; set; }

    /// <summary>The service's number for the kind of channel; 0 for private chats.</summary>
    public uint ChannelType { get; set; }

    /// <summary>The character id of the partner, or of a line's author.</summary>
    public string FromUserID { get; set; } = "";

    public string FromUserName { get; set; } = "";

    public ChatChannelType Type { get; set; }

    /// <summary>The text that the player hasn't sent yet.</summary>
    public string Draft { get; set; } = "";

    /// <summary>The minimum time between two lines of the player, in seconds.</summary>
    public int TalkCD { get; set; }

    /// <summary>Seconds until the player may write again.</summary>
    public int DistanceTalkTime { get; set; }

    /// <summary>Milliseconds since 1970, UTC.</summary>
    public ulong LastChannelMsgTime { get; set; }

    /// <summary>Whether the small chat shows the lines.</summary>
    public bool IsAcceptMiniChatChannelTalk { get; set; }

    /// <summary>Whether voice messages play automatically. Scripts start the playback.</summary>
    public bool IsAcceptVoiceAutoPlay { get; set; }

    /// <summary>Whether there are unread lines.</summary>
    public bool IsHaveNewMessage { get; set; }

    /// <summary>Whether the player is in the channel.</summary>
    public bool BShow { get; set; }

    /// <summary>Whether views have already been updated in this second.</summary>
    public bool BRefreshUI { get; set; }

    /// <summary>How many lines the latest message from the service has added.</summary>
    public int AddChatMsgNumber { get; set; }

    /// <summary>Whether the service has sent earlier lines.</summary>
    internal bool HasHistory { get; set; }

    /// <summary>Rejected lines, which the player can change and send again.</summary>
    internal Queue<string>? Refused { get; set; }

    /// <summary>
    /// Whether there is unsent text. If so, the channel stays selected even after the player has left it, so that the player doesn't
    /// send the text to another channel by mistake.
    /// </summary>
    public bool HasUnsaid => Draft.Length > 0 || Refused is { Count: > 0 };

    /// <summary>Puts the next rejected line into an empty draft, so that the player can change it.</summary>
    /// <returns><see cref="Draft"/></returns>
    public string RestoreDraft()
    {
        if (Draft.Length == 0 && Refused?.TryDequeue(out string? text) == true)
            Draft = text;
        return Draft;
    }
}
