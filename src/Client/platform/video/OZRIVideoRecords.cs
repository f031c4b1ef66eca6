namespace Game;

/// <summary>What the library of videos tells, and in which record.</summary>
public enum OZRIEventID
{
    EVENT_VIDEO_PLAYER_ON_BUFFERING_START = 10,
    EVENT_VIDEO_PLAYER_ON_BUFFERING_END,
    EVENT_VIDEO_PLAYER_ON_PLAY,
    EVENT_VIDEO_PLAYER_ON_STOP,

    /// <summary><see cref="PlayerErrorMessage"/>.</summary>
    EVENT_VIDEO_PLAYER_ON_ERROR,
    EVENT_VIDEO_PLAYER_ON_QUIT_FULL_SCREEN,
    EVENT_VIDEO_PLAYER_ON_FIRST_FRAME_SUCESS,
    EVENT_SCREEN_RECORDER_ON_START = 30,

    /// <summary><see cref="RecordCompleteMessage"/>.</summary>
    EVENT_SCREEN_RECORDER_ON_COMPLETE,

    /// <summary><see cref="UploadStartMessage"/>.</summary>
    EVENT_VIDEO_SHARE_ON_START = 50,

    /// <summary><see cref="UploadCompleteMessage"/>.</summary>
    EVENT_VIDEO_SHARE_ON_COMPLETE,

    /// <summary><see cref="UploadProgressMessage"/>.</summary>
    EVENT_VIDEO_SHARE_ON_PROGRESS,
}

public enum OZRIVideoErrorCode
{
    ERROR_NOT_SUPPORT = 7,
    ERROR_NET_FILE_NOT_EXIT = 102,
}

[NotReplaceable]
public sealed class PlayerErrorMessage : JsonSerializable
{
    [JsonProp("errorCode")]
    public int ErrorCode { get; set; }
}

[NotReplaceable]
public sealed class UploadStartMessage : JsonSerializable
{
    [JsonProp("filePath")]
    public string? FilePath { get; set; }

    [JsonProp("uuid")]
    public string? UUID { get; set; }
}

[NotReplaceable]
public sealed class UploadProgressMessage : JsonSerializable
{
    [JsonProp("filePath")]
    public string? FilePath { get; set; }

    [JsonProp("uuid")]
    public string? UUID { get; set; }

    [JsonProp("uploadBytes")]
    public long UploadBytes { get; set; }

    [JsonProp("totalBytes")]
    public long TotalBytes { get; set; }
}

[NotReplaceable]
public sealed class UploadCompleteMessage : JsonSerializable
{
    [JsonProp("filePath")]
    public string? FilePath { get; set; }

    [JsonProp("fileId")]
    public string? FileId { get; set; }

    [JsonProp("uuid")]
    public string? UUID { get; set; }

    [JsonProp("errorCode")]
    public int ErrorCode { get; set; }

    [JsonProp("errorInfo")]
    public string? ErrorInfo { get; set; }
}

[NotReplaceable]
public sealed class RecordCompleteMessage : JsonSerializable
{
    [JsonProp("errorCode")]
    public int ErrorCode { get; set; }

    [JsonProp("errorInfo")]
    public string? ErrorInfo { get; set; }
}
