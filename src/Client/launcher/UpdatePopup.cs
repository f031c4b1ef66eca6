/*
 * Shows one question at a time in a window that is built once and reused. Show stores the texts
 * and actions and opens the window; a click on either button closes it and runs the matching
 * action. OrcavelSetup polls Open to hold the update until the player has answered.
 */
using System.Numerics;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>The launcher's dialog, with one or two buttons.</summary>
[NotReplaceable]
public sealed class UpdatePopup
{
    readonly SceneObject window;
    readonly Label info;
    readonly Button confirmBtn;
    readonly Button cancelBtn;
    Action? confirmAction;
    Action? cancelAction;

    public UpdatePopup(SceneObject window, Label info, Button confirm, Button cancel)
    {
        (this.window, this.info, confirmBtn, cancelBtn) = (window, info, confirm, cancel);
        // Reads the field at the time of the click, so one subscription serves every later Show.
        confirmBtn.Clicked += () => Close(confirmAction);
        cancelBtn.Clicked += () => Close(cancelAction);
        window.Active = false;
    }

    public bool Open => window.Active;

    /// <param name="cancelText">Only shown if <paramref name="cancelled"/> isn't null.</param>
    public void Show(string text, string confirmText, Action? confirmed, string cancelText = "", Action? cancelled = null)
    {
        (info.Text, confirmBtn.Caption, cancelBtn.Caption) = (text, confirmText, cancelText);
        (confirmAction, cancelAction) = (confirmed, cancelled);
        cancelBtn.Object.Active = cancelled != null;
        // Two buttons of width 200 at -120 and 120 leave a gap of 40.
        confirmBtn.Object.Get<Area>()!.Position = new Vector2(cancelled != null ? -120 : 0, -28);
        cancelBtn.Object.Get<Area>()!.Position = new Vector2(120, -28);
        window.Active = true;
        confirmBtn.Focus();
    }

    void Close(Action? action)
    {
        // Hide first, because the action may call Show again, and hiding afterwards would close
        // that new question.
        window.Active = false;
        action?.Invoke();
    }
}
