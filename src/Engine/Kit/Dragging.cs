using System.Numerics;
using Engine.Scenes;
using Engine.Ui;

namespace Engine.Kit;

/// <summary>Tells how the player drags from an object's area, and what he drops there. Nothing moves by itself.</summary>
public sealed class Dragging : Component
{
    /// <summary>How far a press must move before it is a drag, in pixels.</summary>
    const float Least = 8;

    Vector2 pressedAt;
    bool pressed;
    bool drags;

    public event Action<InputEvent>? Begun;

    public event Action<InputEvent>? Moved;

    public event Action<InputEvent>? Ended;

    /// <summary>Something that was dragged from another area ends here.</summary>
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
        if (!drags)
        {
            if (Vector2.Distance(input.Position, pressedAt) < Least)
                return;
            drags = true;
            Stage.Instance.Pointer.CancelClick();

            // What is carried must not hide what is below it.
            frame.Touchable = false;
            Begun?.Invoke(input);
        }
        Moved?.Invoke(input);
    }

    void End(GObject frame, InputEvent input)
    {
        pressed = false;
        if (!drags)
            return;
        drags = false;
        Stage.Instance.Pointer.Refresh();
        Stage.Instance.Pointer.Target?.Bubble(UIEvent.Drop, input);
        frame.Touchable = true;
        Ended?.Invoke(input);
    }
}
