namespace Game;

/// <summary>What the client writes down meanwhile.</summary>
public sealed class LogMsgPanel : ChatDemoPanel
{
    UnconstrainedTextContainer lines = null!;

    public override void ClearContent() => lines.CleanTexts();

    protected override void OnWake()
    {
        lines = AddControl<UnconstrainedTextContainer>("LogOutput", 1240, 560);
        lines.Object.Add<LogView>();
    }
}
