using System.Numerics;

namespace Engine.Ui;

// How the player moves the content, and how it comes to rest.
public sealed partial class ScrollPane
{
    /// <summary>A press that moved further is no click but a pull, in pixels.</summary>
    const float PullStart = 10;

    /// <summary>How much of a pull beyond the ends is followed.</summary>
    const float Resistance = 0.4f;

    /// <summary>How long a thrown pane would take to lose its speed.</summary>
    const float GlideTime = 0.32f;

    /// <summary>Of panes within each other only one follows the finger.</summary>
    static ScrollPane? active;

    Vector2 pressedAt;
    Vector2 pulledFrom;
    Vector2 lastPointer;
    Vector2 speed;
    Vector2 target;

    /// <summary>What was added before the content in sight since it began to glide.</summary>
    Vector2 shifted;

    double lastMove;
    bool pulled;

    void ListenToPlayer()
    {
        owner.On(UIEvent.MouseWheel).Add(Wheel);
        owner.OnTouchBegin.Add(Press);
        owner.On(UIEvent.TouchMove).Add(Pull);
        owner.OnTouchEnd.Add(LetGo);
    }

    void Wheel(EventContext context)
    {
        var max = MaxPosition;
        bool sideways = max.Y <= 0;
        var way = (sideways ? Vector2.UnitX : Vector2.UnitY) * context.InputEvent.Wheel;
        var to = Vector2.Clamp(target + way * ScrollStep, Vector2.Zero, max);
        if (to == target)
            return;

        // Only what moves keeps the wheel from the pane around it.
        context.StopPropagation();
        if (PageMode)
            to = Rest(target + way * ViewSize);
        Glide(to, 0.18f);
    }

    void Press(EventContext context)
    {
        if (!TouchEffect || context.InputEvent.Button != 0)
            return;
        StopMoving();
        context.CaptureTouch();
        pressedAt = lastPointer = Local(context);
        speed = Vector2.Zero;
    }

    void Pull(EventContext context)
    {
        var pointer = Stage.Instance.Pointer;
        if (!TouchEffect || !pointer.Down || !pointer.Monitors.Contains(owner) || GObject.Dragged != null)
            return;
        var now = Local(context);
        if (!pulled)
        {
            var way = Vector2.Abs(now - pressedAt) * Axes;
            if ((active != null && active != this) || MaxPosition == Vector2.Zero || Math.Max(way.X, way.Y) < PullStart)
                return;
            (active, pulled) = (this, true);
            pulledFrom = position + now;
            pointer.CancelClick();
        }
        var to = (pulledFrom - now) * Axes;
        var inside = Vector2.Clamp(to, Vector2.Zero, MaxPosition);
        double time = Clock.RealTime;
        float passed = (float)Math.Max(0.001, time - lastMove);
        speed = Vector2.Lerp(speed, (lastPointer - now) / passed * Axes, Math.Min(1, passed * 20));
        (lastPointer, lastMove) = (now, time);
        Put(Bounce ? inside + (to - inside) * Resistance : inside);
    }

    void LetGo(EventContext context)
    {
        if (!pulled)
        {
            // The press may have stopped it where it can't stay.
            var place = Rest(position);
            if (place != position && GTween.Find(this) == null)
                Glide(place, 0.25f);
            return;
        }
        (pulled, active) = (false, null);
        bool rested = Clock.RealTime - lastMove > 0.1;
        var thrown = Inertia && !rested ? speed * GlideTime : Vector2.Zero;
        var to = Rest(position + thrown);
        float time = to == position ? 0 : Math.Clamp(Vector2.Distance(to, position) / 1200, 0.25f, 0.8f);
        Glide(to, time);
    }

    /// <summary>The nearest place where the content may stay.</summary>
    Vector2 Rest(Vector2 wanted)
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
            float away = Vector2.Distance(start, wanted);
            if (away < distance)
                (nearest, distance) = (start, away);
        }
        return nearest;
    }

    void Glide(Vector2 to, float time)
    {
        StopMoving();
        target = to;
        shifted = Vector2.Zero;
        GTween.To(position, to, time).SetTarget(this).SetEase(Ease.CubicOut).OnUpdate(tween => Put(tween.Point + shifted))
            .OnComplete(_ => owner.Dispatch(UIEvent.ScrollEnd));
    }

    void StopMoving() => GTween.KillAll(this);

    Vector2 Local(EventContext context) => owner.GlobalToLocal(context.InputEvent.Position);
}
