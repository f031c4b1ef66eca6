using System.Collections;
using Engine;

namespace Game;

// The runs of the update service, and what the player is told and asked meanwhile.
public sealed partial class OrcavelSetup : OrcavelCallBackInterface
{
    const float Megabyte = 1 << 20;

    /// <summary>The last part of the bar is the game's own start.</summary>
    const float MostProgress = 0.95f;

    OrcavelMgrImp? mgr;
    UpdateAction currentAction;

    /// <summary>The program that was found must take the place of this one.</summary>
    bool isForced;

    /// <summary>What the player has agreed to. He needn't do so again when the line breaks or something newer comes out.</summary>
    readonly HashSet<UpdateInitType> agreed = [];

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
        bool paid = PlatformManager.Instance.GetNetType() is "4G" or "3G" or "2G";
        double size = Math.Round(info.needDownloadSize / Megabyte, 2);
        isForced = info.isForce;
        switch (info.updateType)
        {
            case UpdateInitType.UpdateInitType_OnlySource:
                Offer(paid ? "new_source_version_without_wifi_alert" : "new_source_version_toast");
                break;
            case UpdateInitType.UpdateInitType_OnlyProgram when info.needDownloadSize == 0:
                mgr!.Continue();
                break;
            case UpdateInitType.UpdateInitType_OnlyProgram when info.isForce:
                Offer(paid ? "new_apk_version_without_wifi_alert" : "new_apk_version_toast");
                break;
            case UpdateInitType.UpdateInitType_OnlyProgram:
                Offer(paid ? "new_apk_version_without_wifi_alert" : "new_apk_version_toast", Texts.getText("cancel"), StopRun);
                break;
            default:
                mgr!.Continue();
                break;
        }

        void Offer(string text, string cancel = "", Action? cancelled = null)
        {
            if (agreed.Contains(info.updateType))
                mgr!.Continue();
            else
                Ask(Texts.getText(text, info.versionStr, size), () => agreed.Add(info.updateType), cancel, cancelled);
        }
    }

    void OrcavelCallBackInterface.OnUpdateProgressInfo(
        VERSIONSTAGE curVersionStage, string msg, ulong nowSize, ulong totalSize, bool isDownloading)
    {
        if (totalSize != 0)
            gameView.setProgress(Math.Min((float)nowSize / totalSize, MostProgress));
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

    /// <summary>A program doesn't replace itself, and runs nothing that it has fetched: the player has to do that.</summary>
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

    /// <summary>Lasts until the run has succeeded, has found nothing new or was declined, or another game plays.</summary>
    IEnumerator Run(UpdateAction action, UpdateInitType type)
    {
        if (!isAlone)
            yield break;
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
            bool isAsked = gameView.Popup.Open;
            do
                yield return null;
            while (gameView.Popup.Open);
            if (!isAsked)
                continue;

            // Another game may have brought the update meanwhile, so it looks again.
            yield return TakeContent();
            if (!isAlone)
                StopRun();
            mgr?.StartUpdateService();
        }
    }

    /// <summary>The service speaks two languages. For others, their file has what it says.</summary>
    string Translate(Enum said, string msg) => Texts.getText($"{said}") is { Length: > 0 } own ? own : msg;

    void StopRun()
    {
        mgr?.StopUpdateService();
        mgr = null;
    }

    void AskToRetry(string what, uint code, Action? retry = null) =>
        Ask(Texts.getText("update_error_1", what, code), retry, Texts.getText("cancel"), GameLoop.Quit);

    /// <summary>The player may be away, so that no other game waits for his answer.</summary>
    void Ask(string text, Action? confirmed, string cancel = "", Action? cancelled = null)
    {
        content?.Dispose();
        gameView.Popup.Show(text, Texts.getText("confirm"), confirmed, cancel, cancelled);
    }
}
