/*
 * Defines the numbers and JSON data with which the video library reports playback, screen
 * recording and uploads. The event number tells which message class, if any, describes the data,
 * and the classes map JSON keys to the values that the observer interfaces take as arguments.
 * Error codes travel as plain integers, so a number that the enum doesn't name can still be passed
 * on.
 */
namespace Game;

/// <summary>The events of the video library. If an event has data, its comment names the class of the data.</summary>
public enum OZRIEventID
{
    /// <summary>
    /// Members without a number count up from the one before: this group runs from 10 to 16, with
    /// ON_ERROR at 14. Inserting a member in the middle would shift the later ones.
    /// </summary>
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

/// <summary>
/// SUCCESS follows -1 and is therefore 0, ERROR_NOT_INIT is 1, and the ERROR_NET codes run from 101
/// to 109.
/// </summary>
[ForScripts]
public enum OZRIVideoErrorCode
{
    ERROR_UNKNOWN = -1,
    SUCCESS,
    ERROR_NOT_INIT,
    ERROR_CLASS_NOT_FOUND = 3,
    ERROR_NOT_SUPPORT = 7,
    ERROR_NET_INVALID_ARGUMENT = 101,
    ERROR_NET_FILE_NOT_EXIT,
    ERROR_NET_APPINFO_NOT_SET,
    ERROR_NET_GEN_UUID_FAILED,
    ERROR_NET_NOT_IMPLEMENT,
    ERROR_NET_VQS_INTERNAL_ERR,
    ERROR_NET_ERR_UNKNOW,
    ERROR_NET_GET_UPLOAD_URL_FAIL,
    ERROR_NET_UPLOAD_TO_VQS_FAIL,
}

[NotReplaceable]
public sealed class PlayerErrorMessage : JsonSerializable
{
    /// <summary>
    /// Stays 0, which equals SUCCESS, if nothing sets it.
    /// </summary>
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
