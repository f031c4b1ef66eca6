/*
 * Connects the game to the platform's services by filling the module properties of BasePlatform
 * with the shared module instances and starting them.
 */
namespace Game;

/// <summary>A platform whose libraries provide all services.</summary>
/// <param name="id">The id that this game has on the platform.</param>
[ForScripts]
public sealed class OzriPlatform(string id, IOzriAdapter adapter, IQdir directory) : BasePlatform
{
    public override void Init()
    {
        gameId = id;
        // Has to come before the modules, as some use the adapter in Init: OzriLBSModule requests
        // the country and OzriPushModule registers for messages.
        OZRIAPI.InitSDK(adapter);
        (LoginModule = OzriLoginModule.Instance).Init();
        (NoticeModule = OzriNoticeModule.Instance).Init();
        (GPMModule = OzriGPMModule.Instance).Init();
        (WebviewModule = OzriWebviewModule.Instance).Init();
        ReportModule = OzriReportModule.Instance;
        (LBSModule = OzriLBSModule.Instance).Init();
        // The directory has no usable default, so the module gets it before anything can send a
        // request.
        OzriQuarvModule.Instance.Directory = directory;
        (QuarvModule = OzriQuarvModule.Instance).Init();
        (PushModule = OzriPushModule.Instance).Init();
        (ComplianceModule = OzriComplianceModule.Instance).Init();
        (FriendModule = OzriFriendModule.Instance).Init();
    }
}
