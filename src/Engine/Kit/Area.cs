using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// The rectangle of a scene object in a UI that is created by code. It is positioned relative to its parent's rectangle, or,
/// without a parent, to the window with its 1280 × 720 units. The y-axis points down. The layout is updated in each frame.
/// </summary>
[ForScripts]
public sealed class Area : Component
{
    readonly List<GObject> views = [];

    /// <summary>The upper left anchor, as a fraction of the parent's size.</summary>
    public Vector2 AnchorMin { get; set; }

    public Vector2 AnchorMax { get; set; } = Vector2.One;

    /// <summary>The point by which the area is positioned, as a fraction of its size.</summary>
    public Vector2 Pivot { get; set; } = new(0.5f);

    /// <summary>The offset of the pivot from the same point of the rectangle between the anchors.</summary>
    public Vector2 Position { get; set; }

    /// <summary>The size in addition to the distance between the anchors.</summary>
    public Vector2 SizeDelta { get; set; }

    public Vector2 Size => (ParentArea?.Size ?? GRoot.Instance.Size) * (AnchorMax - AnchorMin) + SizeDelta;

    /// <summary>Whether this area or something inside it has the focus.</summary>
    public bool HasFocus
    {
        get
        {
            var holder = Stage.Instance.Focus;
            while (holder != null && holder != Frame)
                holder = holder.BubblesTo;
            return holder != null;
        }
    }

    /// <summary>The UI object that contains the widgets and the child areas.</summary>
    internal GComponent Frame { get; } = new() { Opaque = false };

    internal IReadOnlyList<GObject> Views => views;

    Area? ParentArea => Transform.Parent?.Object.Get<Area>();

    /// <summary>Sets a fixed size, and aligns the area with its parent.</summary>
    /// <param name="at">
    /// The point of both rectangles that is aligned, as a fraction of the size: 0, 0 is the upper left corner, and 0.5, 1 the
    /// middle of the lower edge.
    /// </param>
    public void Place(Vector2 at, Vector2 size, Vector2 position = default)
    {
        AnchorMin = AnchorMax = Pivot = at;
        (SizeDelta, Position) = (size, position);
    }

    /// <summary>Adds listeners for events in this area or inside it.</summary>
    public EventListener On(string type) => Frame.On(type);

    /// <summary>Raises a pointer event that another object has received, if the pointer is inside this area.</summary>
    public void Forward(string type, InputEvent input)
    {
        if (new Rect(0, 0, Frame.Width, Frame.Height).Contains(Frame.GlobalToLocal(input.Position)))
            Raise(type, input);
    }

    /// <summary>Calls the listeners of this area and its widgets, wherever the pointer is.</summary>
    public void Raise(string type, InputEvent input)
    {
        Frame.Dispatch(type, input);
        foreach (var view in views)
            view.Dispatch(type, input);
    }

    /// <summary>Adds a widget that fills the area, behind the child areas.</summary>
    internal void Show(GObject view)
    {
        Frame.AddChildAt(view, views.Count);
        views.Add(view);
        view.Size = Size;
    }

    protected override void OnEnabled() => Frame.Visible = true;

    protected override void OnDisabled() => Frame.Visible = false;

    protected override void OnDestroy() => Frame.Dispose();

    protected override void OnLateFrame()
    {
        if (ParentArea != null)
            return;
        if (Frame.Parent == null)
            GRoot.Instance.AddChild(Frame);
        LayOut(GRoot.Instance.Size);
    }

    void LayOut(Vector2 parentSize)
    {
        var anchoredSize = (AnchorMax - AnchorMin) * parentSize;
        Frame.Size = anchoredSize + SizeDelta;
        Frame.XY = AnchorMin * parentSize + anchoredSize * Pivot + Position - Frame.Size * Pivot;
        for (int i = 0; i < views.Count; i++)
            views[i].Size = Frame.Size;
        int index = views.Count;
        for (int i = 0; i < Transform.Children.Count; i++)
        {
            if (Transform.Children[i].Object.Get<Area>() is not { } child)
                continue;
            if (index >= Frame.ChildCount || Frame.GetChildAt(index) != child.Frame)
                Frame.AddChildAt(child.Frame, index);
            child.LayOut(Frame.Size);
            index++;
        }
    }
}
