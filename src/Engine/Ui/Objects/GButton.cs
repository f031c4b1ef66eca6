namespace Engine.Ui;

/// <summary>What a click does to a button.</summary>
[ForScripts]
public enum ButtonMode
{
    Common,

    /// <summary>Each click turns it on or off.</summary>
    Check,

    /// <summary>A click turns it on; others of its controller go off.</summary>
    Radio,
}

/// <summary>
/// Something to click. Its controller "button" has the pages "up", "over", "down" and "disabled", and for what stays on
/// "selectedOver" and "selectedDisabled".
/// </summary>
[ForScripts]
public class GButton : GLabel
{
    Controller? look;
    bool selected;
    bool over;
    bool down;

    public GButton()
    {
        On(UIEvent.RollOver).Add(_ => SetState(true, down));
        On(UIEvent.RollOut).Add(_ => SetState(false, down));
        OnTouchBegin.Add(Press);
        OnTouchEnd.Add(_ => SetState(over, false));
        OnClick.Add(Click);
        On(UIEvent.FocusIn).Add(_ => RefreshLook());
        On(UIEvent.FocusOut).Add(_ => RefreshLook());
    }

    public ButtonMode Mode { get; set; }

    /// <summary>Null is <see cref="UISettings.ButtonSound"/>, empty is silence.</summary>
    public string? Sound { get; set; }

    /// <summary>For those that stay on.</summary>
    public bool Selected
    {
        get => selected;
        set
        {
            if (Mode == ButtonMode.Common || selected == value)
                return;
            selected = value;
            RefreshLook();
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
            // A picture of its own for the disabled state needs no greying.
            base.Grayed = value && look?.HasPage("disabled") != true;
            RefreshLook();
        }
    }

    /// <summary>A key holds it down; it only looks so.</summary>
    public bool Held { get => down; set => SetState(over, value); }

    /// <summary>Turned on with a page of this controller, such as a tab with its page.</summary>
    public Controller? RelatedController { get; set; }

    public string RelatedPage { get; set; } = "";

    /// <summary>Turned on or off by the player.</summary>
    public EventListener OnChanged => On(UIEvent.Changed);

    /// <summary>Does what a click of the player does.</summary>
    public void FireClick() => Bubble(UIEvent.Click);

    public override void Read(UINode node)
    {
        base.Read(node);
        Mode = node.Choice("mode", Mode);
        Selected = node.Flag("selected", Selected);
        if (node.Has("sound"))
            Sound = node.Text("sound");
    }

    /// <summary>Ties it to a page, as a tab; called when the parent's controllers are known.</summary>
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

    protected override void Constructed(UINode description)
    {
        base.Constructed(description);
        look = GetController("button");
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
        SetState(over, true);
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

    void SetState(bool isOver, bool isDown)
    {
        (over, down) = (isOver, isDown);
        RefreshLook();
    }

    void RefreshLook()
    {
        if (look == null)
            return;
        bool over = this.over || Stage.Instance.Focus == this;
        string page = "up";
        if (Grayed)
            page = selected && look.HasPage("selectedDisabled") ? "selectedDisabled" : "disabled";
        else if (selected)
            page = over && look.HasPage("selectedOver") ? "selectedOver" : "down";
        else if (down)
            page = "down";
        else if (over)
            page = "over";
        look.SelectedPage = look.HasPage(page) ? page : "up";
    }
}
