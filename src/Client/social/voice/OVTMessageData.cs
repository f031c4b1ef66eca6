namespace Game;

/// <summary>What a voice message has gone through last.</summary>
[ForScripts]
public enum VoiceParse
{
    Node,
    Record,
    Upload,
    Download,
    SpeechTxt,
    Play,
}

[ForScripts]
public enum ErrorInfoCode
{
    None,
    PlayError,
    LocalPath,
    DownloadPath,
    ToShort,
    Network,
    MicPermission,
    InitFailed,
}

[ForScripts]
public enum MessageState
{
    None,
    Running,
    Failed,
    Success,
}

[ForScripts]
public enum PlayState
{
    None,
    IsPlaying,
    End,

    /// <summary>Another one plays before it.</summary>
    Waiting,
}

/// <summary>A voice message, the player's own or one that he got.</summary>
[ForScripts]
public sealed class OVTMessageData
{
    public VoiceParse voiceParse { get; set; }

    public ErrorInfoCode errorCode { get; set; }

    public MessageState state { get; set; }

    public PlayState playState { get; set; }

    /// <summary>As it was recorded here.</summary>
    public string fileLocalPath { get; set; } = "";

    /// <summary>By which the service knows it.</summary>
    public string serverFileId { get; set; } = "";

    /// <summary>As it came from the service.</summary>
    public string downLocalPath { get; set; } = "";

    /// <summary>What is said in it, as far as the service understands it.</summary>
    public string transTxt { get; set; } = "";

    /// <summary>Its length in milliseconds.</summary>
    public int time { get; set; }
}
