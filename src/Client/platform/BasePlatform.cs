namespace Game;

/// <summary>The services of the platform that the game runs on. This one has none.</summary>
public class BasePlatform
{
    public IGPMModule GPMModule { get; protected set; } = EmptyGPMModule.Instance;

    public INoticeModule NoticeModule { get; protected set; } = EmptyNoticeModule.Instance;

    public IWebviewModule WebviewModule { get; protected set; } = EmptyWebviewModule.Instance;

    public IQuarvModule QuarvModule { get; protected set; } = EmptyQuarvModule.Instance;
}
