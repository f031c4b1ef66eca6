using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// The rectangle of a scene object that is part of a screen made in code. It hangs between two points of the rectangle above
/// it, or of the window, which counts 1280 x 720 as all windows do; y grows downwards. Areas lie above each other as their
/// objects do, and are laid out anew each frame: a change needs no word to anybody.
/// </summary>
public sealed class Area : Component
{
    readonly List<GObject> views = [];

    /// <summary>The left upper one of the two points, as shares of the rectangle above.</summary>
    public Vector2 AnchorMin { get; set; }

    public Vector2 AnchorMax { get; set; } = Vector2.One;

    /// <summary>The point that <see cref="Position"/> means, as a share of this rectangle and of the one between the anchors.</summary>
    public Vector2 Pivot { get; set; } = new(0.5f);

    public Vector2 Position { get; set; }

    /// <summary>How much larger it is than the rectangle between its anchors.</summary>
    public Vector2 SizeDelta { get; set; }

    public Vector2 Size => (Above?.Size ?? GRoot.Instance.Size) * (AnchorMax - AnchorMin) + SizeDelta;

    /// <summary>Something in it gets the keys.</summary>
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

    /// <summary>What the core shows of it.</summary>
    internal GComponent Frame { get; } = new() { Opaque = false };

    internal IReadOnlyList<GObject> Views => views;

    Area? Above => Transform.Parent?.Object.Get<Area>();

    /// <summary>Gives it a size of its own, with the same point of both rectangles in one place.</summary>
    /// <param name="at">That point: 0, 0 is the left upper corner, 0.5, 1 the middle of the lower edge.</param>
    public void Place(Vector2 at, Vector2 size, Vector2 position = default)
    {
        AnchorMin = AnchorMax = Pivot = at;
        (SizeDelta, Position) = (size, position);
    }

    /// <summary>Hears of what the pointer does here, and in the areas within.</summary>
    public EventListener On(string type) => Frame.On(type);

    /// <summary>Hears of something that the pointer has done to another one, if it is here as well.</summary>
    public void Pass(string type, InputEvent input)
    {
        if (!new Rect(0, 0, Frame.Width, Frame.Height).Contains(Frame.GlobalToLocal(input.Position)))
            return;
        Frame.Dispatch(type, input);
        foreach (var view in views)
            view.Dispatch(type, input);
    }

    /// <summary>Shows something in all of it, below the areas of the objects within.</summary>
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
        if (Above != null)
            return;
        if (Frame.Parent == null)
            GRoot.Instance.AddChild(Frame);
        LayOut(GRoot.Instance.Size);
    }

    void LayOut(Vector2 room)
    {
        var between = (AnchorMax - AnchorMin) * room;
        Frame.Size = between + SizeDelta;
        Frame.XY = AnchorMin * room + between * Pivot + Position - Frame.Size * Pivot;
        for (int i = 0; i < views.Count; i++)
            views[i].Size = Frame.Size;
        int place = views.Count;
        for (int i = 0; i < Transform.Children.Count; i++)
        {
            if (Transform.Children[i].Object.Get<Area>() is not { } below)
                continue;
            if (place >= Frame.ChildCount || Frame.GetChildAt(place) != below.Frame)
                Frame.AddChildAt(below.Frame, place);
            below.LayOut(Frame.Size);
            place++;
        }
    }
}
