using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Base of what hears of all that the player does with its object.</summary>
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

        /// <summary>It has got the focus.</summary>
        Select,

        /// <summary>Each frame as long as it has the focus.</summary>
        UpdateSelect,
    }

    protected abstract void Hear(Trigger what);

    protected abstract void HearDrag(EventContext context);

    protected override void OnWake()
    {
        area = Object.GetOrAdd<Area>();
        area.On(UIEvent.Click).Add(_ => Hear(Trigger.Click));
        area.On(UIEvent.TouchMove).Add(context =>
        {
            if (pressed)
                HearDrag(context);
        });
        area.On(UIEvent.TouchBegin).Add(context =>
        {
            context.CaptureTouch();
            pressed = true;
            Hear(Trigger.Down);
        });
        area.On(UIEvent.TouchEnd).Add(_ =>
        {
            pressed = false;
            Hear(Trigger.Up);
        });
        area.On(UIEvent.RollOver).Add(_ => Hear(Trigger.Enter));
        area.On(UIEvent.RollOut).Add(_ => Hear(Trigger.Exit));
    }

    protected override void OnFrame()
    {
        bool before = selected;
        selected = area.HasFocus;
        if (selected && !before)
            Hear(Trigger.Select);
        if (selected)
            Hear(Trigger.UpdateSelect);
    }
}
