using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>
/// Raises events when the player drags something from an object's area, or drops something there. It doesn't move anything.
/// </summary>
public sealed class Dragging : Component
{
    /// <summary>How far the pointer has to move before it counts as dragging, in pixels.</summary>
    const float MinDistance = 8;

    Vector2 pressedAt;
    bool pressed;
    bool isDragging;

    public event Action<InputEvent>? Begun;

    public event Action<InputEvent>? Moved;

    public event Action<InputEvent>? Ended;

    /// <summary>Raised when something is dragged here from another area.</summary>
    public event Action<InputEvent>? Dropped;

    protected override void OnWake()
    {
        var frame = Object.GetOrAdd<Area>().Frame;
        frame.OnTouchBegin.Add(context =>
        {
            context.CaptureTouch();
            (pressed, pressedAt) = (true, context.InputEvent.Position);
        });
        frame.On(UIEvent.TouchMove).Add(context => Move(frame, context.InputEvent));
        frame.OnTouchEnd.Add(context => End(frame, context.InputEvent));
        frame.On(UIEvent.Drop).Add(context => Dropped?.Invoke(context.InputEvent));
    }

    void Move(GObject frame, InputEvent input)
    {
        if (!pressed)
            return;
        if (!isDragging)
        {
            if (Vector2.Distance(input.Position, pressedAt) < MinDistance)
                return;
            isDragging = true;
            Stage.Instance.Pointer.CancelClick();

            // Otherwise, the dragged object would cover the areas below it.
            frame.Touchable = false;
            Begun?.Invoke(input);
        }
        Moved?.Invoke(input);
    }

    void End(GObject frame, InputEvent input)
    {
        pressed = false;
        if (!isDragging)
            return;
        isDragging = false;
        Stage.Instance.Pointer.Refresh();
        Stage.Instance.Pointer.Target?.Bubble(UIEvent.Drop, input);
        frame.Touchable = true;
        Ended?.Invoke(input);
    }
}
