namespace Game;

/// <summary>Receives the reports of an update.</summary>
public interface OOVRMobileVersionCallBackInterface
{
    /// <summary>The update waits until it is confirmed or cancelled.</summary>
    void OnGetNewVersionInfo(VERSIONINFO newVersionInfo);

    void OnProgress(VERSIONSTAGE curVersionStage, ulong totalSize, ulong nowSize);

    void OnError(VERSIONSTAGE curVersionStage, uint errorCode);

    void OnSuccess();

    void OnNoticeInstallApk(string path);

    /// <param name="msg">Another message, as JSON.</param>
    void OnActionMsg(string msg);
}
