namespace Engine.Ui;

[ForScripts]
public enum ButtonMode
{
    Common,

    /// <summary>Each click selects or deselects the button.</summary>
    Check,

    /// <summary>A click selects the button, and its controller deselects the others.</summary>
    Radio,
}

/// <summary>
/// A button. Its <see cref="Controller"/> "button" has a page for each of its looks: "up", "over", "down" and "disabled". Buttons that
/// can be selected may also have "selectedOver" and "selectedDisabled".
/// </summary>
[ForScripts]
public class GButton : GLabel
{
    Controller? stateController;
    bool selected;
    bool hovered;
    bool pressed;

    public GButton()
    {
        On(UIEvent.RollOver).Add(_ => SetState(isHovered: true, pressed));
        On(UIEvent.RollOut).Add(_ => SetState(isHovered: false, pressed));
        OnTouchBegin.Add(Press);
        OnTouchEnd.Add(_ => SetState(hovered, isPressed: false));
        OnClick.Add(Click);
        On(UIEvent.FocusIn).Add(_ => RefreshState());
        On(UIEvent.FocusOut).Add(_ => RefreshState());
    }

    public ButtonMode Mode { get; set; }

    /// <summary>
    /// The URL of the click sound. Null means <see cref="UISettings.ButtonSound"/>, and an empty string no sound.
    /// </summary>
    public string? Sound { get; set; }

    /// <summary>Always false for <see cref="ButtonMode.Common"/>.</summary>
    public bool Selected
    {
        get => selected;
        set
        {
            if (Mode == ButtonMode.Common || selected == value)
                return;
            selected = value;
            RefreshState();
            if (selected && RelatedController is { } related)
                related.SelectedPage = RelatedPage;
        }
    }

    public override bool Grayed
    {
        get;
        set
        {
            field = value;
            // A button with a page for the disabled state isn't also drawn in grey.
            base.Grayed = value && stateController?.HasPage("disabled") != true;
            RefreshState();
        }
    }

    /// <summary>Whether the button looks pressed, for example while its key is held down.</summary>
    public bool Held { get => pressed; set => SetState(hovered, value); }

    /// <summary>
    /// Selecting the button also selects <see cref="RelatedPage"/> of this controller, and vice versa. Used for tabs.
    /// </summary>
    public Controller? RelatedController { get; set; }

    public string RelatedPage { get; set; } = "";

    /// <summary>Raised when the player selects or deselects the button.</summary>
    public EventListener OnChanged => On(UIEvent.Changed);

    /// <summary>Simulates a click.</summary>
    public void FireClick() => Bubble(UIEvent.Click);

    public override void Read(UINode node)
    {
        base.Read(node);
        Mode = node.Choice("mode", Mode);
        Selected = node.Flag("selected", Selected);
        if (node.Has("sound"))
            Sound = node.Text("sound");
    }

    /// <summary>Reads the related page. This needs the controllers of the parent.</summary>
    internal override void ParentReady(UINode node, GComponent parent)
    {
        base.ParentReady(node, parent);
        if (node.List("page") is not [var name, var page] || parent.GetController(name) is not { } controller)
            return;
        (RelatedController, RelatedPage) = (controller, page);
        RelatedPageChanged();
    }

    internal override void ControllerChanged(Controller controller)
    {
        base.ControllerChanged(controller);
        if (controller == RelatedController)
            RelatedPageChanged();
    }

    /// <summary>Reads the defaults for all buttons of this component. <see cref="Read(UINode)"/> reads a single button.</summary>
    protected override void Constructed(UINode description)
    {
        base.Constructed(description);
        stateController = GetController("button");
        Mode = description.Choice("mode", Mode);
        if (description.Has("sound"))
            Sound = description.Text("sound");
    }

    void RelatedPageChanged() => Selected = RelatedController?.SelectedPage == RelatedPage;

    void Press(EventContext context)
    {
        if (context.InputEvent.Button != 0)
            return;
        context.CaptureTouch();
        SetState(hovered, isPressed: true);
    }

    void Click(EventContext context)
    {
        string sound = Sound ?? UISettings.ButtonSound;
        if (sound.Length > 0)
            UIHost.Current.PlaySound(sound, UISettings.ButtonSoundVolume);
        if (Mode == ButtonMode.Common || (Mode == ButtonMode.Radio && selected))
            return;
        Selected = !selected;
        Dispatch(UIEvent.Changed);
    }

    void SetState(bool isHovered, bool isPressed)
    {
        (hovered, pressed) = (isHovered, isPressed);
        RefreshState();
    }

    void RefreshState()
    {
        if (stateController == null)
            return;
        bool highlighted = hovered || Stage.Instance.Focus == this;
        string page = "up";
        if (Grayed)
            page = selected && stateController.HasPage("selectedDisabled") ? "selectedDisabled" : "disabled";
        else if (selected)
            page = highlighted && stateController.HasPage("selectedOver") ? "selectedOver" : "down";
        else if (pressed)
            page = "down";
        else if (highlighted)
            page = "over";
        stateController.SelectedPage = stateController.HasPage(page) ? page : "up";
    }
}
