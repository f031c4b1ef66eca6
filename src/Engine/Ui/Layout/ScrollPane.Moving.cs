using System.Numerics;

namespace Engine.Ui;

// Scrolling by wheel and dragging, with inertia.
public sealed partial class ScrollPane
{
    /// <summary>How many pixels the pointer must move before a press becomes a drag.</summary>
    const float DragThreshold = 10;

    /// <summary>
    /// How far content that is dragged beyond its ends follows the pointer, as a fraction of the pointer's movement.
    /// </summary>
    const float Resistance = 0.4f;

    /// <summary>The time in which the content would come to rest after a drag, in seconds.</summary>
    const float GlideTime = 0.32f;

    /// <summary>The pane that is being dragged. If panes are nested, only one of them moves.</summary>
    static ScrollPane? active;

    Vector2 pressedAt;
    Vector2 dragOrigin;
    Vector2 lastPointer;
    Vector2 speed;
    Vector2 target;

    /// <summary>
    /// How far the target has moved during the current animation, because items before the visible ones changed their size.
    /// </summary>
    Vector2 targetOffset;

    double lastMove;
    bool dragging;

    void AddInputListeners()
    {
        owner.On(UIEvent.MouseWheel).Add(Wheel);
        owner.OnTouchBegin.Add(Press);
        owner.On(UIEvent.TouchMove).Add(Drag);
        owner.OnTouchEnd.Add(Release);
    }

    void Wheel(EventContext context)
    {
        var max = MaxPosition;
        bool sideways = max.Y <= 0;
        var direction = (sideways ? Vector2.UnitX : Vector2.UnitY) * context.InputEvent.Wheel;
        var to = Vector2.Clamp(target + direction * ScrollStep, Vector2.Zero, max);
        if (to == target)
            return;

        // Panes that can't scroll further leave the event to their parents.
        context.StopPropagation();
        if (PageMode)
            to = GetRestPosition(target + direction * ViewSize);
        AnimateTo(to, time: 0.18f);
    }

    void Press(EventContext context)
    {
        if (!TouchEffect || context.InputEvent.Button != 0)
            return;
        StopMoving();
        context.CaptureTouch();
        pressedAt = lastPointer = GetLocalPosition(context);
        speed = Vector2.Zero;
    }

    void Drag(EventContext context)
    {
        var pointer = Stage.Instance.Pointer;
        if (!TouchEffect || !pointer.Down || !pointer.Monitors.Contains(owner) || GObject.Dragged != null)
            return;
        var now = GetLocalPosition(context);
        if (!dragging)
        {
            var direction = Vector2.Abs(now - pressedAt) * Axes;
            if ((active != null && active != this) || MaxPosition == Vector2.Zero
                || Math.Max(direction.X, direction.Y) < DragThreshold)
                return;
            (active, dragging) = (this, true);
            dragOrigin = position + now;
            pointer.CancelClick();
        }
        var to = (dragOrigin - now) * Axes;
        var inside = Vector2.Clamp(to, Vector2.Zero, MaxPosition);
        double time = Clock.RealTime;
        float deltaTime = (float)Math.Max(0.001, time - lastMove);

        // Single movements of the pointer vary, so average their speeds.
        speed = Vector2.Lerp(speed, (lastPointer - now) / deltaTime * Axes, Math.Min(1, deltaTime * 20));
        (lastPointer, lastMove) = (now, time);
        MoveTo(Bounce ? inside + (to - inside) * Resistance : inside);
    }

    void Release(EventContext context)
    {
        if (!dragging)
        {
            // The press may have stopped the content between two pages or items.
            var restPosition = GetRestPosition(position);
            if (restPosition != position && GTween.Find(this) == null)
                AnimateTo(restPosition, time: 0.25f);
            return;
        }
        (dragging, active) = (false, null);

        // If the pointer rested before its release, the content shouldn't glide.
        bool paused = Clock.RealTime - lastMove > 0.1;
        var momentum = Inertia && !paused ? speed * GlideTime : Vector2.Zero;
        var to = GetRestPosition(position + momentum);

        // Longer distances take more time.
        float time = to == position ? 0 : Math.Clamp(Vector2.Distance(to, position) / 1200, 0.25f, 0.8f);
        AnimateTo(to, time);
    }

    /// <summary>Returns the nearest position at which the content may rest.</summary>
    Vector2 GetRestPosition(Vector2 wanted)
    {
        if (PageMode && ViewSize is { X: > 0, Y: > 0 })
        {
            var pages = wanted / ViewSize;
            wanted = new Vector2(MathF.Round(pages.X), MathF.Round(pages.Y)) * ViewSize;
        }
        else if (SnapToItem)
        {
            wanted = NearestChild(wanted);
        }
        return Vector2.Clamp(wanted, Vector2.Zero, MaxPosition);
    }

    Vector2 NearestChild(Vector2 wanted)
    {
        var nearest = wanted;
        float distance = float.MaxValue;
        foreach (var child in owner.Children)
        {
            var start = child.XY * Axes;
            float childDistance = Vector2.Distance(start, wanted);
            if (childDistance < distance)
                (nearest, distance) = (start, childDistance);
        }
        return nearest;
    }

    void AnimateTo(Vector2 to, float time)
    {
        StopMoving();
        target = to;
        targetOffset = Vector2.Zero;
        GTween.To(position, to, time).SetTarget(this).SetEase(Ease.CubicOut)
            .OnUpdate(tween => MoveTo(tween.Point + targetOffset))
            .OnComplete(_ => owner.Dispatch(UIEvent.ScrollEnd));
    }

    void StopMoving() => GTween.KillAll(this);

    Vector2 GetLocalPosition(EventContext context) => owner.GlobalToLocal(context.InputEvent.Position);
}
