using System.Text.Json.Nodes;

namespace Game;

/// <summary>
/// Settings of the on-demand downloads. On computers, only speed, number of tasks, server and file list have an effect. The other
/// settings are for the download service on phones.
/// </summary>
public sealed record GulpenConfig
{
    /// <summary>In bytes per second.</summary>
    public uint maxDownloadSpeed { get; init; } = 10 << 20;

    public uint maxDownTask { get; init; } = 3;

    public uint maxDownloadsPerTask { get; init; } = 3;

    public string resDir { get; init; } = "";

    /// <summary>A host name with its port.</summary>
    public string gulpenServerUrl { get; init; } = "";

    public uint gulpenProductId { get; init; }

    public string gulpenGroupMarkId { get; init; } = "";

    public bool needCheck { get; init; }

    public bool needFileRestore { get; init; }

    public bool removeOldWhenUpdate { get; init; } = true;

    public string userId { get; init; } = "";

    public long gulpenGameId { get; init; }

    public GulpenUpdateInitType gulpenUpdateType { get; init; }

    public uint orcavelProductId { get; init; }

    public string orcavelAppVersion { get; init; } = "";

    public string orcavelResVersion { get; init; } = "";

    public bool isAuditVersion { get; init; }

    public bool enableIOSBGDownload { get; init; }

    /// <summary>Which files are reported to the callback before the service is ready.</summary>
    public ShowCurrentFileListType showFileList { get; init; }

    /// <summary>In the format of the download service on phones: a single line, with this order.</summary>
    public string ToJson() => new JsonObject
    {
        ["res_dir"] = resDir,
        ["gulpen_server"] = gulpenServerUrl,
        ["gulpen_group_mark_id"] = gulpenGroupMarkId,
        ["max_down_speed"] = maxDownloadSpeed,
        ["max_down_task"] = maxDownTask,
        ["max_download_pertask"] = maxDownloadsPerTask,
        ["need_check"] = needCheck,
        ["user_id"] = userId,
        ["gulpen_product_id"] = gulpenProductId,
        ["gulpen_game_id"] = gulpenGameId,
        ["update_type"] = (int)gulpenUpdateType,
        ["orcavel_product_id"] = orcavelProductId,
        ["orcavel_app_version"] = orcavelAppVersion,
        ["orcavel_res_version"] = orcavelResVersion,
        ["need_fileRestore"] = needFileRestore,
        ["isAuditVersion"] = isAuditVersion,
        ["remove_old_when_update"] = removeOldWhenUpdate,
        ["enable_ios_bgdownload"] = enableIOSBGDownload,
        ["show_filelist"] = (int)showFileList,
    }.ToJsonString();
}

public enum GulpenUpdateInitType
{
    Gulpen_UpdateInitType_SeparateRes,
    Gulpen_UpdateInitType_Res4OrcavelApp,
    Gulpen_UpdateInitType_Res4OrcavelRes,
}

/// <summary>Which files are reported after the start.</summary>
public enum ShowCurrentFileListType
{
    Gulpen_ShowCurrentFileList_None,

    /// <summary>Files that were removed from the service.</summary>
    Gulpen_ShowCurrentFileList_DEL,
    Gulpen_ShowCurrentFileList_ALL,
}
