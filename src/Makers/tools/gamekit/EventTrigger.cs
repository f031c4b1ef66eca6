/*
 * Turns the events of the object's Area into calls of two abstract methods that derived classes
 * implement. Pointer handlers are registered once in OnWake and call Handle, or HandleDrag for
 * moves. Focus is polled in OnFrame instead, so a derived class that overrides either method must
 * call the base.
 */
using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>The base of components that react to pointer and focus events of their object.</summary>
public abstract class EventTrigger : Component
{
    Area area = null!;
    bool pressed;
    bool selected;

    protected enum Trigger
    {
        Click,
        Down,
        Enter,
        Exit,
        Up,

        /// <summary>The object received the focus.</summary>
        Select,

        /// <summary>Raised each frame while the object has the focus.</summary>
        UpdateSelect,
    }

    protected abstract void Handle(Trigger trigger);

    protected abstract void HandleDrag(EventContext context);

    protected override void OnWake()
    {
        area = Object.GetOrAdd<Area>();
        area.On(UIEvent.Click).Add(_ => Handle(Trigger.Click));
        area.On(UIEvent.TouchMove).Add(context =>
        {
            // Moves without a preceding press, such as mere hovering, are not drags.
            if (pressed)
                HandleDrag(context);
        });
        area.On(UIEvent.TouchBegin).Add(context =>
        {
            context.CaptureTouch();
            pressed = true;
            Handle(Trigger.Down);
        });
        area.On(UIEvent.TouchEnd).Add(_ =>
        {
            pressed = false;
            Handle(Trigger.Up);
        });
        area.On(UIEvent.RollOver).Add(_ => Handle(Trigger.Enter));
        area.On(UIEvent.RollOut).Add(_ => Handle(Trigger.Exit));
    }

    protected override void OnFrame()
    {
        bool before = selected;
        // Comparing with the previous frame finds the moment focus arrives. That frame raises
        // Select and then UpdateSelect; losing focus raises nothing.
        selected = area.HasFocus;
        if (selected && !before)
            Handle(Trigger.Select);
        if (selected)
            Handle(Trigger.UpdateSelect);
    }
}
