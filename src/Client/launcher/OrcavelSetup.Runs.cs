using System.Collections;
using Engine;

namespace Game;

// Runs the update service, shows its progress and asks the player for confirmation.
public sealed partial class OrcavelSetup : OrcavelCallBackInterface
{
    const float Megabyte = 1 << 20;

    /// <summary>Where the progress bar stops. The rest of it is for starting the game.</summary>
    const float MaxProgress = 0.95f;

    /// <summary>How much of the progress bar fills per second while the service is asked for the newest version.</summary>
    const float ProgressPerSecond = 0.25f;

    OrcavelMgrImp? mgr;
    UpdateAction currentAction;
    bool isCheckingVersion;

    /// <summary>Whether the player can't play without installing the new program.</summary>
    bool isForced;

    /// <summary>
    /// The types of updates that the player has confirmed. The player isn't asked again after a connection error, or when an even newer
    /// version appears.
    /// </summary>
    readonly HashSet<UpdateInitType> confirmedUpdates = [];

    enum UpdateAction
    {
        None = 0,
        ApkUpdate = 1,
        ApkInstall = 2,
        FirstExtract = 3,
        SourceUpdate = 4,
        FixSource = 5,
    }

    void OrcavelCallBackInterface.OnNoticeNewVersionInfo(NewVersionInfo info)
    {
        if (info.isCurrentNewest)
        {
            StopRun();
            return;
        }
        bool isMetered = PlatformManager.Instance.GetNetType() is "4G" or "3G" or "2G";
        double size = Math.Round(info.needDownloadSize / Megabyte, 2);
        isForced = info.isForce;
        switch (info.updateType)
        {
            case UpdateInitType.UpdateInitType_OnlySource:
                Offer(isMetered ? "new_source_version_without_wifi_alert" : "new_source_version_toast");
                break;
            case UpdateInitType.UpdateInitType_OnlyProgram when info.needDownloadSize == 0:
                mgr!.Continue();
                break;
            case UpdateInitType.UpdateInitType_OnlyProgram when info.isForce:
                Offer(isMetered ? "new_apk_version_without_wifi_alert" : "new_apk_version_toast");
                break;
            case UpdateInitType.UpdateInitType_OnlyProgram:
                Offer(isMetered ? "new_apk_version_without_wifi_alert" : "new_apk_version_toast", Texts.getText("cancel"), StopRun);
                break;
            default:
                mgr!.Continue();
                break;
        }

        void Offer(string text, string cancel = "", Action? cancelled = null)
        {
            if (confirmedUpdates.Contains(info.updateType))
                mgr!.Continue();
            else
                Ask(Texts.getText(text, info.versionStr, size), () => confirmedUpdates.Add(info.updateType), cancel, cancelled);
        }
    }

    void OrcavelCallBackInterface.OnUpdateProgressInfo(
        VERSIONSTAGE curVersionStage, string msg, ulong nowSize, ulong totalSize, bool isDownloading)
    {
        isCheckingVersion = curVersionStage == VERSIONSTAGE.VS_Orcavel_Version;
        if (totalSize != 0 && !isCheckingVersion)
            gameView.setProgress(Math.Min((float)nowSize / totalSize, MaxProgress));
        if (!isDownloading)
            gameView.loadingText.Text = Translate(curVersionStage, msg);
        else if (totalSize != 0)
            gameView.loadingText.Text = Texts.getText(
                "download_diff_file", Math.Round(nowSize / Megabyte, 2), Math.Round(totalSize / Megabyte, 2),
                Math.Round(mgr!.GetCurrentDownSpeed() / 1024f, 2));
    }

    void OrcavelCallBackInterface.OnUpdateMessageBoxInfo(string msg, uint errorCode)
    {
        if (currentAction == UpdateAction.SourceUpdate)
            PostStep(2, "UI_resource", errorCode);
        else if (currentAction == UpdateAction.ApkUpdate)
            PostStep(1, "UI_bundle", errorCode);
        AskToRetry(
            Translate(OOVRMobileErrorCodeCheck.CheckOOVRErrorCode(errorCode).m_nErrorType, msg), errorCode);
    }

    /// <summary>The program can't replace itself, and must not run downloaded files. So the player has to install the new one.</summary>
    bool OrcavelCallBackInterface.OnNoticeInstallApk(string apkPath)
    {
        currentAction = UpdateAction.ApkInstall;
        Ask(Texts.getText("new_apk_is_here", apkPath), isForced ? GameLoop.Quit : StopRun);
        return true;
    }

    void OrcavelCallBackInterface.OnNoticeUpdateSuccess() => StopRun();

    void OrcavelCallBackInterface.OnNoticeChangeSourceVersion(string newVersionStr)
    {
        VersionInfo.CurrentResources = newVersionStr;
        gameView.refreshVersion();
    }

    bool IsChinese => Texts.curLanguage == GameLanguage.chinese_s;

    /// <summary>Ends when the update has succeeded, there is nothing new, or the player has declined.</summary>
    IEnumerator Run(UpdateAction action, UpdateInitType type)
    {
        // Testers take some frames to choose the prerelease service. A fast release service would respond before that.
        while (IsTesterGesture && !PlatformManager.Instance.isPreRelease)
            yield return null;
        currentAction = action;
        gameView.loadingText.Text = Texts.getText(action == UpdateAction.FixSource ? "source_fix_tip" : "source_update_tip");
        var info = new UpdateInitInfo
        {
            updateInitType = type,
            gameUpdateUrl = UpdateServices.Current,
            updateChannelId = uint.Parse(VersionInfo.ZephyxChannelId),
            mCreateDiffFilelist = action != UpdateAction.ApkUpdate,
        };
        mgr = new OrcavelMgrImp(this, info, IsChinese);
        mgr.StartUpdateService();
        while (mgr != null)
        {
            mgr.DriveUpdateService();
            if (isCheckingVersion)
                gameView.setProgress(Math.Min(gameView.progress.Value + ProgressPerSecond * Clock.UnscaledFrameTime, MaxProgress));
            do
                yield return null;
            while (gameView.Popup.Open);
            mgr?.Continue(); // if it was waiting for the player
        }
    }

    /// <summary>
    /// The service only has Chinese and English messages. For other languages, they are in the launcher's language file.
    /// </summary>
    string Translate(Enum key, string msg) => Texts.getText($"{key}") is { Length: > 0 } own ? own : msg;

    void StopRun()
    {
        mgr?.StopUpdateService();
        mgr = null;
    }

    void AskToRetry(string message, uint code, Action? retry = null) =>
        Ask(Texts.getText("update_error_1", message, code), retry, Texts.getText("cancel"), GameLoop.Quit);

    void Ask(string text, Action? confirmed, string cancel = "", Action? cancelled = null) =>
        gameView.Popup.Show(text, Texts.getText("confirm"), confirmed, cancel, cancelled);
}
