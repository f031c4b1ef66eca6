namespace Game;

/// <summary>A platform that has all services, in its libraries.</summary>
/// <param name="id">How the platform names this game.</param>
[ForScripts]
public sealed class OzriPlatform(string id, IOzriAdapter adapter, IQdir directory) : BasePlatform
{
    public override void Init()
    {
        gameId = id;
        OZRIAPI.InitSDK(adapter);
        (LoginModule = OzriLoginModule.Instance).Init();
        (NoticeModule = OzriNoticeModule.Instance).Init();
        (GPMModule = OzriGPMModule.Instance).Init();
        (WebviewModule = OzriWebviewModule.Instance).Init();
        ReportModule = OzriReportModule.Instance;
        (LBSModule = OzriLBSModule.Instance).Init();
        OzriQuarvModule.Instance.Directory = directory;
        (QuarvModule = OzriQuarvModule.Instance).Init();
        (PushModule = OzriPushModule.Instance).Init();
        (ComplianceModule = OzriComplianceModule.Instance).Init();
        (FriendModule = OzriFriendModule.Instance).Init();
    }
}
