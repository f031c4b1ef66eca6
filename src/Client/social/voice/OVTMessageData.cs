namespace Game;

/// <summary>The latest step of a voice message.</summary>
[ForScripts]
public enum VoiceParse
{
    /// <summary>No step has ended yet.</summary>
    Node,

    Record,
    Upload,
    Download,
    SpeechTxt,
    Play,
}

/// <summary>Why the last step of a voice message has failed.</summary>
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

/// <summary>The result of the last step of a voice message.</summary>
[ForScripts]
public enum MessageState
{
    None,
    Running,
    Failed,
    Success,
}

/// <summary>Whether the message is being played.</summary>
[ForScripts]
public enum PlayState
{
    None,
    IsPlaying,
    End,

    /// <summary>Waits until another message has ended.</summary>
    Waiting,
}

/// <summary>A sent or received voice message.</summary>
[ForScripts]
public sealed class OVTMessageData
{
    public VoiceParse voiceParse { get; set; }

    public ErrorInfoCode errorCode { get; set; }

    public MessageState state { get; set; }

    public PlayState playState { get; set; }

    /// <summary>The recorded file.</summary>
    public string fileLocalPath { get; set; } = "";

    /// <summary>The recording's id at the service.</summary>
    public string serverFileId { get; set; } = "";

    /// <summary>The downloaded file.</summary>
    public string downLocalPath { get; set; } = "";

    /// <summary>The transcription.</summary>
    public string transTxt { get; set; } = "";

    /// <summary>In milliseconds.</summary>
    public int time { get; set; }
}
