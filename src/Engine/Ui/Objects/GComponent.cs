using System.Numerics;

namespace Engine.Ui;

/// <summary>What becomes of children that reach beyond their parent.</summary>
[ForScripts]
public enum Overflow
{
    Visible,
    Hidden,
    Scroll,
}

/// <summary>An object made of others.</summary>
[ForScripts]
public partial class GComponent : GObject
{
    readonly List<GObject> children = [];
    readonly List<Controller> controllers = [];
    readonly List<Transition> transitions = [];
    Margin margin;

    public GComponent() : base(new Container { Opaque = true })
    {
        Outer = (Container)DisplayObject;
        Content = Outer;
    }

    /// <summary>Called when it is disposed of, before its children go.</summary>
    public Action<GComponent>? Destroyed { get; set; }

    public IReadOnlyList<GObject> Children => children;

    public int ChildCount => children.Count;

    public ScrollPane? ScrollPane { get; private set; }

    /// <summary>The pointer doesn't pass through where no child is.</summary>
    public bool Opaque { get => Outer.Opaque; set => Outer.Opaque = value; }

    /// <summary>Room for the content, without scroll bars.</summary>
    public Rect ViewArea => new(margin.Left, margin.Top, Width - margin.Left - margin.Right, Height - margin.Top - margin.Bottom);

    /// <summary>Shows the component itself.</summary>
    internal Container Outer { get; }

    /// <summary>Shows the children; apart from the frame when they are cut off or scroll.</summary>
    internal Container Content { get; private set; }

    public GObject AddChild(GObject child) => AddChildAt(child, children.Count);

    public GObject AddChildAt(GObject child, int index)
    {
        if (child.Parent == this)
        {
            SetChildIndex(child, index);
            return child;
        }
        Content.DemandOutside(child.DisplayObject);
        child.RemoveFromParent();
        index = Math.Clamp(index, 0, children.Count);
        children.Insert(index, child);
        child.Parent = this;
        Content.AddChildAt(child.DisplayObject, index);
        ContentMoved();
        return child;
    }

    public void RemoveChild(GObject child, bool dispose = false)
    {
        if (children.Remove(child))
        {
            child.Parent = null;
            Content.RemoveChild(child.DisplayObject);
            ContentMoved();
        }
        if (dispose)
            child.Dispose();
    }

    public void RemoveChildren(bool dispose = false)
    {
        while (children.Count > 0)
            RemoveChild(children[^1], dispose);
    }

    /// <param name="name">With dots, a child of a child: "frame.title".</param>
    public GObject? GetChild(string name)
    {
        foreach (var child in children)
        {
            if (child.Name == name)
                return child;
        }
        int dot = name.IndexOf('.');
        return dot < 0 ? null : (GetChild(name[..dot]) as GComponent)?.GetChild(name[(dot + 1)..]);
    }

    public GObject GetChildAt(int index) => children[index];

    public int GetChildIndex(GObject child) => children.IndexOf(child);

    public void SetChildIndex(GObject child, int index)
    {
        if (!children.Remove(child))
            return;
        index = Math.Clamp(index, 0, children.Count);
        children.Insert(index, child);
        Content.SetChildIndex(child.DisplayObject, index);
        ContentMoved();
    }

    public Controller? GetController(string name)
    {
        foreach (var controller in controllers)
        {
            if (controller.Name == name)
                return controller;
        }
        return null;
    }

    public void AddController(Controller controller)
    {
        controllers.Add(controller);
        controller.Parent = this;
    }

    public Transition? GetTransition(string name)
    {
        foreach (var transition in transitions)
        {
            if (transition.Name == name)
                return transition;
        }
        return null;
    }

    /// <summary>Cuts off what lies outside, or lets the player scroll to it.</summary>
    public void SetOverflow(Overflow overflow, Margin around = default)
    {
        margin = around;
        if (overflow != Overflow.Visible && Content == Outer)
        {
            Content = new Container { SplitOff = true };
            foreach (var child in children)
                Content.AddChild(child.DisplayObject);
        }
        if (overflow == Overflow.Hidden)
            Outer.AddChildAt(Content, 0);
        if (overflow == Overflow.Scroll)
            ScrollPane ??= new ScrollPane(this);
        Fit();
    }

    public override void Dispose()
    {
        if (Disposed)
            return;
        ReleaseScripts();
        UIHost.Current.ComponentDisposing(this);
        foreach (var transition in transitions)
            transition.Stop();
        foreach (var controller in controllers)
            controller.RemoveListeners();
        ScrollPane?.Dispose();
        while (children.Count > 0)
            RemoveChild(children[^1], dispose: true);
        base.Dispose();
        UIHost.Current.ComponentDisposed(this);
        _peerTable = null;
    }

    internal virtual void ApplyController(Controller controller)
    {
        for (int i = 0; i < children.Count; i++)
            children[i].ControllerChanged(controller);
    }

    internal override void StageChanged(bool onStage)
    {
        base.StageChanged(onStage);
        foreach (var transition in transitions)
        {
            if (transition.AutoPlay && onStage)
                transition.Play();
            else if (!onStage)
                transition.Stop();
        }
    }

    /// <summary>How far the children reach.</summary>
    internal virtual Vector2 MeasureContent()
    {
        var reach = Vector2.Zero;
        foreach (var child in children)
        {
            if (child.Shown && child is not GGroup)
                reach = Vector2.Max(reach, child.DisplayObject.Position + child.Size);
        }
        return reach;
    }

    /// <summary>The scroll pane shows another part.</summary>
    internal virtual void Scrolled() { }

    /// <summary>A child came, went, moved or grew.</summary>
    internal virtual void ContentMoved()
    {
        FollowLeaders();
        ScrollPane?.MeasureLater();
    }

    protected override void Resized(Vector2 old) => Fit();

    void Fit()
    {
        ScrollPane?.Fit();
        if (ScrollPane == null && Content != Outer)
        {
            var view = ViewArea;
            Content.Clip = new Rect(view.X, view.Y, Math.Max(0, view.Width), Math.Max(0, view.Height));
        }
    }
}
