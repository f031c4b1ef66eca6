using static Game.OOVRMobileErrorCodeCheck.error_type;
using static Game.VERSIONSTAGE;

namespace Game;

/// <summary>The messages of the update service. The launcher's other texts are in its language files.</summary>
[NotReplaceable]
public sealed class UpdateTexts(bool chinese)
{
    /// <summary>The texts of the stages, and which of them download something.</summary>
    static readonly Dictionary<VERSIONSTAGE, (string Chinese, string English, bool Download)> stages = new()
    {
        [VS_FirstExtract] = ("释放资源", "Unpacking Game Resources", false),
        [VS_ApkUpdateDownConfig] = ("下载配置文件", "Downloading Configuration File", true),
        [VS_ApkUpdateDownDiffFile] = ("下载差异文件", "Downloading Files", true),
        [VS_ApkUpdateDownFullApk] = ("下载文件", "Downloading Files", true),
        [VS_ApkUpdateCheckCompletedApk] = ("校验文件", "Checking Files", false),
        [VS_ApkUpdateCheckLocalApk] = ("校验文件", "Checking Files", false),
        [VS_ApkUpdateCheckConfig] = ("校验文件", "Checking Files", false),
        [VS_ApkUpdateCheckDiff] = ("校验文件", "Checking Files", false),
        [VS_ApkUpdateCheckFull] = ("校验文件", "Checking Files", false),
        [VS_ApkUpdateCheckPredownloadApk] = ("校验预下载文件", "Checking PreDownload Files", false),
        [VS_SourceUpdateDownloadList] = ("下载配置文件", "Downloading Configuration File", true),
        [VS_SourcePrepareUpdate] = ("准备更新", "Preparing to Update", false),
        [VS_SourceAnalyseDiff] = ("分析差异", "Analyzing Files", false),
        [VS_SourceDownload] = ("下载资源", "Downloading Resources", true),
        [VS_SourceExtract] = ("解压资源", "Unpacking Game Resources", false),
        [VS_SourceCheckPredownloadPatch] = ("校验预下载资源文件", "Checking PreDownload Resource Files", false),
        [VS_SourceExtractPredownloadPatch] = ("解压预下载资源文件", "Unpacking Predownload Resources Files", false),
    };

    static readonly Dictionary<OOVRMobileErrorCodeCheck.error_type, (string Chinese, string English)> errors = new()
    {
        [error_type_init] = ("更新失败", "Update Failed"),
        [error_type_network] = ("网络错误，请确认网络状态后重试", "Connection Error. Please Check your Internet Connection."),
        [error_type_net_timeout] = ("网络超时，请确认网络状态后重试", "Connection Timeout. Please Check your Internet Connection."),
        [error_type_device_hasno_space] =
            ("磁盘空间不足，请清理空间后重试", "Not Enough Storage Space. Please Make Room for the Update."),
        [error_type_other_system_error] = ("系统错误，请重启手机", "System Error. Please Try Again after Rebooting."),
        [error_type_other_error] = ("系统错误，请重启手机", "System Error. Please Try Again after Rebooting."),
        [error_type_cur_version_not_support_update] =
            ("当前版本不支持更新，请到市场上下载最新版本", "The Current Version is Too Old. Please Download the Latest Version."),
        [error_type_can_not_sure] = ("未知错误，检查网络，检查磁盘空间后重启更新",
            "Unknown Error. Try Again after Checking Your Internet Connection and Storage Space."),
        [error_type_cur_net_not_support_update] =
            ("当前的环境下载异常，请到市场下载最新版本", "Connection Error. Please Get the Latest Version of the App."),
    };

    public string GetUpdateInfoString(VERSIONSTAGE stage, bool isResourceUpdate, out bool isDownloading)
    {
        isDownloading = false;
        if (stage == VS_Orcavel_Version)
            return !chinese ? "Getting Version Info" : isResourceUpdate ? "获取资源版本信息" : "获取程序版本信息";
        if (!stages.TryGetValue(stage, out var text))
            return chinese ? "正在更新中" : "Updating.";
        isDownloading = text.Download;
        return chinese ? text.Chinese : text.English;
    }

    public string GetUpdateErrorString(OOVRMobileErrorCodeCheck.error_type type) =>
        chinese ? errors[type].Chinese : errors[type].English;
}
