using System.Numerics;

namespace Engine.Ui;

// Scrolling by wheel and dragging, with inertia.
public sealed partial class ScrollPane
{
    /// <summary>How many pixels the pointer must move before a press becomes a drag.</summary>
    const float DragThreshold = 10;

    /// <summary>The time in which the content would come to rest after a drag, in seconds.</summary>
    const float GlideTime = 0.32f;

    /// <summary>The pane that is being dragged. If panes are nested, only one of them moves.</summary>
    static ScrollPane? active;

    Vector2 pressedAt;
    Vector2 lastPointer;
    Vector2 speed;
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
        var direction = (motion.End.Y > 0 ? Vector2.UnitY : Vector2.UnitX) * context.InputEvent.Wheel;
        var to = Vector2.Clamp(motion.Target + direction * ScrollStep, Vector2.Zero, motion.End);
        if (to == motion.Target)
            return;

        // Panes that can't scroll further leave the event to their parents.
        context.StopPropagation();
        if (PageMode)
            to = GetRestPosition(motion.Target + direction * ViewSize);
        motion.GlideTo(to, seconds: 0.18f);
    }

    void Press(EventContext context)
    {
        if (!TouchEffect || context.InputEvent.Button != 0)
            return;
        motion.Stop();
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
            var distance = Vector2.Abs(now - pressedAt);
            if ((active != null && active != this) || !Scrollable || Math.Max(distance.X, distance.Y) < DragThreshold)
                return;
            (active, dragging) = (this, true);
            motion.StartDrag(now);
            pointer.CancelClick();
        }
        double time = Clock.RealTime;
        float deltaTime = (float)Math.Max(0.001, time - lastMove);

        // Single movements of the pointer vary, so average their speeds.
        speed = Vector2.Lerp(speed, (lastPointer - now) / deltaTime, Math.Min(1, deltaTime * 20));
        (lastPointer, lastMove) = (now, time);
        motion.Drag(now, beyondEnds: Bounce);
    }

    void Release(EventContext context)
    {
        if (!dragging)
        {
            // The press may have stopped the content between two pages or items.
            var restPosition = GetRestPosition(motion.Position);
            if (restPosition != motion.Position && !motion.Gliding)
                motion.GlideTo(restPosition, seconds: 0.25f);
            return;
        }
        (dragging, active) = (false, null);

        // If the pointer rested before its release, the content shouldn't glide.
        bool paused = Clock.RealTime - lastMove > 0.1;
        var momentum = Inertia && !paused ? speed * GlideTime : Vector2.Zero;
        var to = GetRestPosition(motion.Position + momentum);

        // Longer distances take more time.
        float distance = Vector2.Distance(to, motion.Position);
        motion.GlideTo(to, distance == 0 ? 0 : Math.Clamp(distance / 1200, 0.25f, 0.8f));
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
        return Vector2.Clamp(wanted, Vector2.Zero, motion.End);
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

    /// <summary>Returns the pointer's position in the component, on the axes that can be scrolled.</summary>
    Vector2 GetLocalPosition(EventContext context) => owner.GlobalToLocal(context.InputEvent.Position) * Axes;
}
