/*
 * Puts a LogView on a text box and lets a button switch it off and on.
 */
namespace Game;

/// <summary>Shows the client's log.</summary>
public sealed class LogMsgPanel : ChatDemoPanel
{
    UnconstrainedTextContainer lines = null!;

    public override void ClearContent() => lines.CleanTexts();

    protected override void OnWake()
    {
        var toggle = AddButton("LogToggle", () => { });
        NextRow();
        lines = AddControl<UnconstrainedTextContainer>("LogOutput", 1240, 510);
        var view = lines.Object.Add<LogView>();
        toggle.Caption = "Stop";
        // Flips the state first, so the caption names what the next click does: "Stop" while the
        // view is running.
        toggle.Clicked += () => toggle.Caption = (view.IsRunning = !view.IsRunning) ? "Stop" : "Go on";
    }
}
