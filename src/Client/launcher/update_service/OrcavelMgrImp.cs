using System.Globalization;
using Engine;

namespace Game;

/// <summary>Receives the reports of an update during <see cref="OrcavelMgrImp.DriveUpdateService"/>.</summary>
public interface OrcavelCallBackInterface
{
    /// <summary>The update waits for <see cref="OrcavelMgrImp.Continue"/>.</summary>
    void OnNoticeNewVersionInfo(NewVersionInfo newVersionInfo);

    void OnUpdateProgressInfo(VERSIONSTAGE curVersionStage, string msg, ulong nowSize, ulong totalSize, bool isDownloading);

    /// <summary>The update has failed. <see cref="OrcavelMgrImp.Continue"/> restarts it.</summary>
    void OnUpdateMessageBoxInfo(string msg, uint errorCode);

    /// <returns>Whether the new program was installed. Otherwise, the update fails.</returns>
    bool OnNoticeInstallApk(string apkPath);

    void OnNoticeUpdateSuccess();

    void OnNoticeChangeSourceVersion(string newVersionStr);

    /// <summary>The files in the packaged archive were extracted, and the update continues.</summary>
    void OnNoticeFirstExtractSuccess() { }

    /// <param name="config">
    /// Settings of the distribution channel, as JSON. Only sent if <see cref="UpdateInitInfo.getChannelConfig"/> is true.
    /// </param>
    void OnNoticeServerCfgInfo(string config) { }

    /// <param name="msg">Information about a future version, as JSON.</param>
    void OnActionMsgArrive(string msg) { }
}

/// <param name="needDownloadSize">In bytes.</param>
/// <param name="userDefineStr">The publisher's information about the version, as JSON. Usually empty.</param>
public sealed record NewVersionInfo(
    string versionStr, ulong needDownloadSize, bool isForce, UpdateInitType updateType, bool isCurrentNewest, string userDefineStr);

/// <summary>
/// Runs the update service for the launcher. The service's reports are stored, and passed on in <see cref="DriveUpdateService"/>
/// once per frame.
/// </summary>
/// <param name="needFirstExtract">Whether the files in the packaged archive must be extracted before the update.</param>
[NotReplaceable]
public sealed class OrcavelMgrImp(OrcavelCallBackInterface callback, UpdateInitInfo info, bool chinese, bool needFirstExtract = false)
    : OOVRMobileVersionCallBackInterface
{
    readonly UpdateTexts texts = new(chinese);
    readonly OrcavelSpeedCounter speedCounter = new();
    LocalVersionManager? run;

    /// <summary>A normal update first updates the program, then its content.</summary>
    UpdateInitType type = info.updateInitType == UpdateInitType.UpdateInitType_Normal
        ? UpdateInitType.UpdateInitType_OnlyProgram
        : info.updateInitType;
    VERSIONSTAGE stage;
    NewVersionInfo? found;
    string newVersion = "";
    string userDefineStr = "";
    string? package;
    uint error;
    bool succeeded;
    bool waitsForConfirmation;
    bool waitsForRetry;

    public void StartUpdateService()
    {
        Release();
        (found, package, error, succeeded, waitsForConfirmation, waitsForRetry, userDefineStr) = (null, null, 0, false, false, false, "");
        run = new LocalVersionManager(this, UpdateConfiguration.Write(info with { updateInitType = type }, needFirstExtract));
        run.MgrCheckAppUpdate();
    }

    /// <summary>Confirms an update, or restarts it after an error.</summary>
    public void Continue()
    {
        if (waitsForConfirmation)
        {
            waitsForConfirmation = false;
            run?.MgrSetNextStage();
        }
        else if (waitsForRetry)
        {
            StartUpdateService();
        }
    }

    public void StopUpdateService()
    {
        Release();
        speedCounter.StopSpeedCounter();
    }

    public void DriveUpdateService()
    {
        speedCounter.SpeedCounter(Clock.FrameTime);
        if (waitsForConfirmation || waitsForRetry)
            return;
        if (error == 0)
            run?.MgrPoll();
        if (error != 0)
        {
            Release();
            waitsForRetry = true;
            uint code = error;
            error = 0;
            callback.OnUpdateMessageBoxInfo(
                texts.GetUpdateErrorString(OOVRMobileErrorCodeCheck.CheckOOVRErrorCode(code).m_nErrorType), code);
        }
        else if (found is { } version)
        {
            found = null;
            waitsForConfirmation = true;
            callback.OnNoticeNewVersionInfo(version);
        }
        else if (package is { } path)
        {
            package = null;
            if (!callback.OnNoticeInstallApk(path))
                error = OOVRMobileErrorCodeCheck.NotInstalledCode;
        }
        else if (succeeded)
        {
            Release();
            succeeded = false;
            if (type == UpdateInitType.UpdateInitType_OnlyProgram && info.updateInitType == UpdateInitType.UpdateInitType_Normal)
            {
                type = UpdateInitType.UpdateInitType_OnlySource;
                StartUpdateService();
                return;
            }
            if (newVersion.Length > 0 && type != UpdateInitType.UpdateInitType_OnlyProgram)
                callback.OnNoticeChangeSourceVersion(newVersion);
            callback.OnNoticeUpdateSuccess();
        }
    }

    /// <summary>In bytes per second.</summary>
    public uint GetCurrentDownSpeed() => speedCounter.GetSpeed();

    /// <summary>Does nothing if no update is running.</summary>
    public void DynamicAdjustOrcavelSystemParameter(SystemParameterKey key, string value) =>
        run?.MgrDynamicAdjustOrcavelSystemParameter(key, value);

    void OOVRMobileVersionCallBackInterface.OnGetNewVersionInfo(VERSIONINFO newVersionInfo)
    {
        string version = newVersionInfo.newAppVersion.ToString();
        if (newVersionInfo.isNeedUpdating)
            newVersion = version;
        found = new NewVersionInfo(
            version, newVersionInfo.needDownloadSize, newVersionInfo.isForcedUpdating, type,
            isCurrentNewest: !newVersionInfo.isNeedUpdating, userDefineStr);
    }

    void OOVRMobileVersionCallBackInterface.OnProgress(VERSIONSTAGE curVersionStage, ulong totalSize, ulong nowSize)
    {
        string text = texts.GetUpdateInfoString(curVersionStage, type == UpdateInitType.UpdateInitType_OnlySource, out bool isDownloading);
        bool changed = stage != curVersionStage;
        stage = curVersionStage;
        if (changed)
            speedCounter.StopSpeedCounter();
        if (isDownloading && totalSize != 0 && nowSize <= totalSize)
        {
            text += " " + DescribeSize(nowSize, totalSize);
            if (changed)
                speedCounter.StartSpeedCounter();
            speedCounter.SetSize((uint)nowSize);
        }
        callback.OnUpdateProgressInfo(curVersionStage, text, nowSize, totalSize, isDownloading);
    }

    void OOVRMobileVersionCallBackInterface.OnError(VERSIONSTAGE curVersionStage, uint errorCode) => error = errorCode;

    void OOVRMobileVersionCallBackInterface.OnSuccess() => succeeded = true;

    void OOVRMobileVersionCallBackInterface.OnNoticeInstallApk(string path) => package = path;

    void OOVRMobileVersionCallBackInterface.OnActionMsg(string msg)
    {
        if (msg == LocalVersionManager.FirstExtracted)
        {
            needFirstExtract = false;
            callback.OnNoticeFirstExtractSuccess();
        }
        else if (msg.Contains("predownload"))
        {
            callback.OnActionMsgArrive(msg);
        }
        else if (msg.Contains("on_get_new_version"))
        {
            userDefineStr = msg;
        }
        else
        {
            callback.OnNoticeServerCfgInfo(msg);
        }
    }

    static string DescribeSize(ulong now, ulong total)
    {
        var (unit, name) = total >= 1 << 20 ? (1 << 20, "MB") : (1 << 10, "KB");
        return string.Create(CultureInfo.InvariantCulture, $"[{(float)now / unit:F2}{name}/{(float)total / unit:F2}{name}]");
    }

    void Release()
    {
        run?.MgrCancelUpdate();
        run = null;
    }
}
