using System.Numerics;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>A question with one or two answers, or a message with a way on.</summary>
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
        confirmBtn.Clicked += () => Answer(confirmAction);
        cancelBtn.Clicked += () => Answer(cancelAction);
        window.Active = false;
    }

    public bool Open => window.Active;

    /// <param name="cancelText">None if there is but one answer.</param>
    public void Show(string text, string confirmText, Action? confirmed, string cancelText = "", Action? cancelled = null)
    {
        (info.Text, confirmBtn.Caption, cancelBtn.Caption) = (text, confirmText, cancelText);
        (confirmAction, cancelAction) = (confirmed, cancelled);
        cancelBtn.Object.Active = cancelled != null;
        confirmBtn.Object.Get<Area>()!.Position = new Vector2(cancelled != null ? -120 : 0, -28);
        cancelBtn.Object.Get<Area>()!.Position = new Vector2(120, -28);
        window.Active = true;
        confirmBtn.Focus();
    }

    void Answer(Action? action)
    {
        window.Active = false;
        action?.Invoke();
    }
}
