namespace Game;

/// <summary>Where lines can be written to; lists of channels are in this order.</summary>
[ForScripts]
public enum ChatChannelType
{
    None,
    World,

    /// <summary>All who are in the same room.</summary>
    Current,

    /// <summary>The guild.</summary>
    Union,

    Team,
    Private,
    Recruit,

    /// <summary>What the game says itself.</summary>
    System,
}

/// <summary>A channel, or somebody to talk with in private.</summary>
[ForScripts]
public class BaseChatMsg
{
    /// <summary>The service's name for a channel; in private the partner's role id. The lines are found by it.</summary>
    public string DisplayName { get; set; } = "";

    public bool IsChannel { get; set; }

    /// <summary>The service's number for the kind of channel; 0: private.</summary>
    public uint ChannelType { get; set; }

    /// <summary>The partner's role id; that of who has written a line.</summary>
    public string FromUserID { get; set; } = "";

    public string FromUserName { get; set; } = "";

    public ChatChannelType Type { get; set; }

    /// <summary>What the player is writing there.</summary>
    public string Draft { get; set; } = "";

    /// <summary>Seconds between two lines of the player.</summary>
    public int TalkCD { get; set; }

    /// <summary>Seconds until the player may write again.</summary>
    public int DistanceTalkTime { get; set; }

    /// <summary>Milliseconds since 1970, UTC.</summary>
    public ulong LastChannelMsgTime { get; set; }

    public bool IsAcceptMiniChatChannelTalk { get; set; }

    /// <summary>What is spoken there plays by itself, as far as scripts ask for it.</summary>
    public bool IsAcceptVoiceAutoPlay { get; set; }

    /// <summary>Something in it hasn't been read.</summary>
    public bool IsHaveNewMessage { get; set; }

    /// <summary>The player is in the channel.</summary>
    public bool BShow { get; set; }

    /// <summary>Views have been told in this second already.</summary>
    public bool BRefreshUI { get; set; }

    /// <summary>How many lines came for it at last.</summary>
    public int AddChatMsgNumber { get; set; }

    /// <summary>The service has told what was said there before.</summary>
    internal bool HasHistory { get; set; }

    /// <summary>What he wanted to say there, and couldn't.</summary>
    internal Queue<string>? Refused { get; set; }

    /// <summary>
    /// The player has written something there that isn't said. It stays where he finds it, whatever becomes of the channel or the
    /// friendship: what he writes on would be heard by others.
    /// </summary>
    public bool HasUnsaid => Draft.Length > 0 || Refused is { Count: > 0 };

    /// <summary>When nothing is being written, what was refused can be written otherwise.</summary>
    /// <returns><see cref="Draft"/></returns>
    public string GoOnWriting()
    {
        if (Draft.Length == 0 && Refused?.TryDequeue(out string? text) == true)
            Draft = text;
        return Draft;
    }
}
