namespace Engine.Ui;

/// <summary>A window. Its content can have a component "frame" with a button "closeButton" and an area "dragArea".</summary>
[ForScripts]
public class Window : GComponent
{
    bool initialized;
    bool hiding;

    public Window()
    {
        Opaque = false;
        DisplayObject.HasOwnDrawCalls = true;
        OnTouchBegin.Add(_ =>
        {
            if (IsShowing && BringToFrontOnClick)
                BringToFront();
        });
    }

    public GComponent? ContentPane
    {
        get;
        set
        {
            if (field == value)
                return;
            if (field != null)
                RemoveChild(field);
            field = value;
            if (value == null)
                return;
            AddChild(value);
            Size = value.Size;
            value.AddRelation(this, RelationType.Width);
            value.AddRelation(this, RelationType.Height);
            Frame = value.GetChild("frame") as GComponent;
            (Frame?.GetChild("closeButton") ?? value.GetChild("closeButton"))?.OnClick.Add(closeEventHandler);
            (Frame?.GetChild("dragArea") ?? value.GetChild("dragArea"))?.OnTouchBegin.Add(DragWindow);
        }
    }

    public GComponent? Frame { get; private set; }

    public bool Modal { get; set; }

    /// <summary>Whether the window has a fixed size and is centred, instead of filling the screen.</summary>
    public bool IsPopup { get; set; }

    public bool BringToFrontOnClick { get; set; } = UISettings.BringWindowToFrontOnClick;

    public bool IsShowing => Parent != null && !hiding;

    public void Show() => Root.ShowWindow(this);

    /// <summary>Closes the window with an animation. It can be shown again.</summary>
    public void Hide()
    {
        if (!IsShowing)
            return;
        hiding = true;
        DoHideAnimation();
    }

    public void HideImmediately()
    {
        hiding = false;
        Root.HideWindowImmediately(this);
    }

    public void BringToFront() => Root.BringToFront(this);

    public void CenterOnRoot()
    {
        Center();
        Relations.Remove(Root, RelationType.Center);
        Relations.Remove(Root, RelationType.Middle);
        AddRelation(Root, RelationType.Center);
        AddRelation(Root, RelationType.Middle);
    }

    /// <param name="restraint">Whether to leave space for the notch of the screen.</param>
    public void MakeFullScreen(bool restraint = false)
    {
        SetXY(restraint ? 0 : -Stage.Instance.OffsetX / GRoot.ContentScaleFactor, 0);
        Size = restraint ? Root.Size : Stage.Instance.Size / GRoot.ContentScaleFactor;
        AddRelation(Root, RelationType.Width);
        AddRelation(Root, RelationType.Height);
    }

    public override void Dispose()
    {
        var root = Parent as GRoot;
        base.Dispose();
        root?.AdjustModalLayer();
    }

    /// <summary>The overlay behind the window is hidden with it, and so are its menus.</summary>
    internal override void RefreshVisible()
    {
        base.RefreshVisible();
        if (Parent is not GRoot root)
            return;
        if (!Shown)
            root.HidePopupsOf(this);
        root.AdjustModalLayer();
    }

    internal void Opened()
    {
        hiding = false;
        if (!initialized)
        {
            initialized = true;
            OnInit();
        }
        DoShowAnimation();
    }

    internal void Closed() => OnHide(isShowing: false);

    internal void Raised() => OnBringToFront();

    /// <summary>Called before the window is shown for the first time.</summary>
    protected virtual void OnInit() { }

    /// <summary>Called each time the window was opened, after its animation.</summary>
    protected virtual void OnShown() { }

    /// <param name="isShowing">Always false, because the window has just closed. Scripts also get this value.</param>
    protected virtual void OnHide(bool isShowing) { }

    protected virtual void OnBringToFront() { }

    /// <summary>Overrides must call <see cref="OnShown"/> at the end.</summary>
    protected virtual void DoShowAnimation()
    {
        // Start half transparent. The background changes in the same frame, and would otherwise be visible alone for a
        // moment.
        const float startAlpha = 0.5f;
        const float startScale = 0.96f;
        Pivot = new(0.5f);
        GTween.KillAll(this);
        GTween.To(0, 1, 0.15f).SetTarget(this).OnUpdate(tween =>
        {
            SetScale(float.Lerp(startScale, 1, tween.Value), float.Lerp(startScale, 1, tween.Value));
            Alpha = float.Lerp(startAlpha, 1, tween.Value);
        }).OnComplete(_ => OnShown());
        (Alpha, DisplayObject.Scale) = (startAlpha, new(startScale));
    }

    /// <summary>Overrides must call <see cref="HideImmediately"/> at the end.</summary>
    protected virtual void DoHideAnimation()
    {
        GTween.KillAll(this);
        GTween.To(Alpha, 0, 0.1f).SetTarget(this).OnUpdate(tween => Alpha = tween.Value).OnComplete(_ => HideImmediately());
    }

    /// <summary>Called when the close button is clicked.</summary>
    protected virtual void closeEventHandler(EventContext context) => Hide();

    void DragWindow(EventContext context)
    {
        StartDrag();
        context.StopPropagation();
        BringToFront();
    }
}
