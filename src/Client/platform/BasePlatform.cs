/*
 * Bundles the platform's services, each of which starts as an empty implementation, so that every
 * property holds a module even before Init. A subclass puts real modules in place through the
 * protected setters. Dispose then passes the call on to the modules that are set at that moment.
 */
namespace Game;

/// <summary>The services of the platform, such as accounts and notices. This class has none of them.</summary>
[ForScripts]
public class BasePlatform
{
    /// <summary>The platform's id of this game.</summary>
    public string gameId { get; protected set; } = "";

    public ILoginModule LoginModule { get; protected set; } = EmptyLoginModule.Instance;

    public INoticeModule NoticeModule { get; protected set; } = EmptyNoticeModule.Instance;

    public IGPMModule GPMModule { get; protected set; } = EmptyGPMModule.Instance;

    public IReportModule ReportModule { get; protected set; } = EmptyReportModule.Instance;

    public IWebviewModule WebviewModule { get; protected set; } = EmptyWebviewModule.Instance;

    public ILBSModule LBSModule { get; protected set; } = EmptyLBSModule.Instance;

    public IQuarvModule QuarvModule { get; protected set; } = EmptyQuarvModule.Instance;

    public IPushModule PushModule { get; protected set; } = EmptyPushModule.Instance;

    public IComplianceModule ComplianceModule { get; protected set; } = EmptyComplianceModule.Instance;

    public IFriendModule FriendModule { get; protected set; } = EmptyFriendModule.Instance;

    /// <summary>
    /// Does nothing here; a subclass can override it.
    /// </summary>
    public virtual void Init() { }

    public void Dispose()
    {
        // Built at the time of the call, so a module that was replaced earlier is not disposed
        // here. A new module property must be added to this list too, or its module is left out.
        IPlatformModule[] modules =
        [
            LoginModule, NoticeModule, GPMModule, ReportModule, WebviewModule, LBSModule, QuarvModule, PushModule,
            ComplianceModule, FriendModule,
        ];
        foreach (var module in modules)
            module.Dispose();
    }
}
