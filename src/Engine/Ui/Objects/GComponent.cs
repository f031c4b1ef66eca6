/*
 * Keeps a component's children twice, as objects in a list and as display objects in Content, and
 * uses the same index for both so that their orders match. AddChildAt, RemoveChild and
 * SetChildIndex change both and then call ContentMoved, which refits the size and asks the scroll
 * pane to measure again. Content starts as Outer itself; SetOverflow separates the two when
 * content is clipped or scrolled, and Fit adapts the clip or pane after a resize. Controllers and
 * transitions are found by name, and Dispose shuts them down before it disposes the children.
 */
using System.Numerics;

namespace Engine.Ui;

/// <summary>What happens to children outside the component's area.</summary>
[ForScripts]
public enum Overflow
{
    Visible,
    Hidden,
    Scroll,
}

/// <summary>An object that contains others.</summary>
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

    /// <summary>Called at the beginning of <see cref="Dispose"/>, while the children still exist.</summary>
    public Action<GComponent>? Destroyed { get; set; }

    public IReadOnlyList<GObject> Children => children;

    public int ChildCount => children.Count;

    public ScrollPane? ScrollPane { get; private set; }

    /// <summary>Whether the component receives clicks that miss its children.</summary>
    public bool Opaque { get => Outer.Opaque; set => Outer.Opaque = value; }

    /// <summary>The area for the content and the scroll bars.</summary>
    public Rect ViewArea => new(margin.Left, margin.Top, Width - margin.Left - margin.Right, Height - margin.Top - margin.Bottom);

    /// <summary>The display object of the component itself.</summary>
    internal Container Outer { get; }

    /// <summary>
    /// The parent of the children's display objects. Differs from <see cref="Outer"/> if the content is clipped or
    /// scrollable.
    /// </summary>
    internal Container Content { get; private set; }

    public GObject AddChild(GObject child) => AddChildAt(child, children.Count);

    public GObject AddChildAt(GObject child, int index)
    {
        // A child that is already here only changes its place, so it isn't detached and
        // ChildRemoved isn't called.
        if (child.Parent == this)
        {
            SetChildIndex(child, index);
            return child;
        }
        // Checked while the child still has its old parent and neither list has changed.
        Content.RejectCycle(child.DisplayObject);
        child.RemoveFromParent();
        // An index out of range goes to the nearest end: with three children, 7 becomes 3 and -1
        // becomes 0.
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
            ChildRemoved(child);
        }
        // Disposal doesn't depend on the removal: an object that isn't a child here is disposed
        // too.
        if (dispose)
            child.Dispose();
    }

    public void RemoveChildren(bool dispose = false)
    {
        while (children.Count > 0)
            RemoveChild(children[^1], dispose);
    }

    /// <param name="name">Can be a path such as "frame.title" to find children of children.</param>
    public GObject? GetChild(string name)
    {
        // The whole name is tried first, so a child that is itself named "frame.title" wins over
        // the path. Of several children with the same name, the first is returned.
        foreach (var child in children)
        {
            if (child.Name == name)
                return child;
        }
        // Splits at the first dot and leaves the rest to the inner component: "a.b.c" looks for
        // "a" here and for "b.c" in it. The result is null if "a" is missing or isn't a component.
        int dot = name.IndexOf('.');
        return dot < 0 ? null : (GetChild(name[..dot]) as GComponent)?.GetChild(name[(dot + 1)..]);
    }

    public GObject GetChildAt(int index) => children[index];

    public int GetChildIndex(GObject child) => children.IndexOf(child);

    public void SetChildIndex(GObject child, int index)
    {
        if (!children.Remove(child))
            return;
        // The index counts without the child, which was just taken out. Moving A to 2 in A, B, C
        // gives B, C, A.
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

    /// <summary>Sets whether content outside the component's area is visible, hidden or scrollable.</summary>
    public void SetOverflow(Overflow overflow, Margin around = default)
    {
        // Stored before Fit runs, because ViewArea subtracts it from the size.
        margin = around;
        // The separate container is created once. Later calls find Content different from Outer
        // and keep it.
        if (overflow != Overflow.Visible && Content == Outer)
        {
            Content = new Container { HasOwnDrawCalls = true };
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
        // Runs first, so that handlers of Destroyed still find the children, controllers and Lua
        // table.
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
        // Cleared last, because CallLua does nothing without the table and the host is notified
        // both before and after the disposal.
        _peerTable = null;
    }

    internal virtual void ApplyController(Controller controller)
    {
        // Counts by index because a child's reaction may add or remove children, which would make
        // a foreach throw.
        for (int i = 0; i < children.Count; i++)
            children[i].ControllerChanged(controller);
    }

    internal override void StageChanged(bool onStage)
    {
        base.StageChanged(onStage);
        foreach (var transition in transitions)
        {
            // Entering the stage starts only the AutoPlay transitions, but leaving it stops all of
            // them, including those started by hand.
            if (transition.AutoPlay && onStage)
                transition.Play();
            else if (!onStage)
                transition.Stop();
        }
    }

    /// <summary>Returns the size of the area that the children cover.</summary>
    internal virtual Vector2 MeasureContent()
    {
        var extent = Vector2.Zero;
        foreach (var child in children)
        {
            // Groups are left out because their members are measured themselves. A child at (10,
            // 20) with the size (30, 40) extends the area to (40, 60); parts at negative positions
            // add nothing.
            if (child.Shown && child is not GGroup)
                extent = Vector2.Max(extent, child.DisplayObject.Position + child.Size);
        }
        return extent;
    }

    /// <summary>Called when the scroll position changes.</summary>
    internal virtual void Scrolled() { }

    /// <summary>Called when a child was added, removed, moved or resized.</summary>
    internal virtual void ContentMoved()
    {
        // The component takes its new size before the pane is asked to measure. Until construction
        // is complete, Limit returns the size unchanged.
        FitToSizingChildren();
        ScrollPane?.MeasureLater();
    }

    protected virtual void ChildRemoved(GObject child) { }

    protected override void Resized(Vector2 old) => Fit();

    void Fit()
    {
        ScrollPane?.Fit();
        if (ScrollPane == null && Content != Outer)
        {
            var view = ViewArea;
            // Margins larger than the component would give a negative size, so it stops at 0. A
            // width of 100 with margins of 10 and 20 leaves 70.
            Content.Clip = new Rect(view.X, view.Y, Math.Max(0, view.Width), Math.Max(0, view.Height));
        }
    }
}
