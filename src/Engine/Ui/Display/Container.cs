using System.Numerics;

namespace Engine.Ui;

/// <summary>A display object with children. Later children are drawn above earlier ones.</summary>
[ForScripts]
public class Container : DisplayObject
{
    readonly List<DisplayObject> children = [];

    public IReadOnlyList<DisplayObject> Children => children;

    /// <summary>
    /// Children are drawn and clickable only within this area. Rotation isn't supported: the area stays upright on the
    /// screen.
    /// </summary>
    public Rect? Clip
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;
            if (value != null)
                HasOwnDrawCalls = true;
            Stage.Redraw();
        }
    }

    /// <summary>Whether children are drawn and clickable only within the ellipse that fits into the container.</summary>
    public bool Round
    {
        get;
        set
        {
            if (field == value)
                return;
            field = value;

            // The children are drawn to a texture first, and then the ellipse is cut out of it.
            if (value)
                EnterPaintingMode(RoundRequest);
            else
                LeavePaintingMode(RoundRequest);
        }
    }

    /// <summary>Whether the container itself receives the clicks that miss its children.</summary>
    public bool Opaque { get; set; }

    public void AddChild(DisplayObject child) => AddChildAt(child, children.Count);

    public void AddChildAt(DisplayObject child, int index)
    {
        if (child.Parent == this)
        {
            SetChildIndex(child, index);
            return;
        }
        RejectCycle(child);
        child.RemoveFromParent();
        children.Insert(Math.Clamp(index, 0, children.Count), child);
        child.Parent = this;
        child.SetOnStage(OnStage);
        ContentChanged();
    }

    /// <summary>Throws if the child contains this container. Such a cycle would be drawn endlessly.</summary>
    internal void RejectCycle(DisplayObject child)
    {
        for (DisplayObject? container = this; container != null; container = container.Parent)
        {
            if (container == child)
                throw new ArgumentException("an object can't be its own ancestor");
        }
    }

    public void RemoveChild(DisplayObject child)
    {
        if (!children.Remove(child))
            return;
        child.Parent = null;
        child.SetOnStage(false);
        ContentChanged();
    }

    public void SetChildIndex(DisplayObject child, int index)
    {
        int old = children.IndexOf(child);
        index = Math.Clamp(index, 0, children.Count - 1);
        if (old < 0 || old == index)
            return;
        children.RemoveAt(old);
        children.Insert(index, child);
        ContentChanged();
    }

    public override DisplayObject? HitTest(Vector2 point)
    {
        if (Clip is { } clip && !clip.Contains(point))
            return null;
        if (Round && (point / Size * 2 - Vector2.One).LengthSquared() > 1)
            return null;
        for (int i = children.Count - 1; i >= 0; i--)
        {
            var child = children[i];
            if (!child.Visible || !child.Touchable || !Matrix3x2.Invert(child.Matrix, out var toChild))
                continue;
            if (child.HitTest(Vector2.Transform(point, toChild)) is { } hit)
                return hit;
        }
        return Opaque ? base.HitTest(point) : null;
    }

    public override void Dispose()
    {
        if (Disposed)
            return;
        while (children.Count > 0)
            children[^1].Dispose();
        base.Dispose();
    }

    internal override void AddToGroup(DrawGroup group, in Matrix3x2 toGroup, in Look look)
    {
        for (int i = 0; i < children.Count; i++)
        {
            var child = children[i];
            var childLook = look.With(child);
            if (!child.Visible || childLook.Tint.A <= 0)
                continue;
            if (child.Group != null)
                group.Add(child.Group, toGroup, childLook);
            else
                child.AddToGroup(group, child.Matrix * toGroup, childLook);
        }
    }

    internal override void MarkAllMeshesDirty()
    {
        for (int i = 0; i < children.Count; i++)
            children[i].MarkAllMeshesDirty();
        base.MarkAllMeshesDirty();
    }

    internal override void SetOnStage(bool on)
    {
        if (OnStage == on)
            return;
        base.SetOnStage(on);
        for (int i = children.Count - 1; i >= 0 && i < children.Count; i--)
            children[i].SetOnStage(on);
    }

    protected override void Resized() => Moved();
}
