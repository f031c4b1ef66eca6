namespace Game;

/// <summary>Hears what a run has to say.</summary>
public interface OOVRMobileVersionCallBackInterface
{
    /// <summary>The run waits until it is told whether to go on.</summary>
    void OnGetNewVersionInfo(VERSIONINFO newVersionInfo);

    void OnProgress(VERSIONSTAGE curVersionStage, ulong totalSize, ulong nowSize);

    void OnError(VERSIONSTAGE curVersionStage, uint errorCode);

    void OnSuccess();

    void OnNoticeInstallApk(string path);

    /// <param name="msg">Something else that has happened, as JSON.</param>
    void OnActionMsg(string msg);
}
