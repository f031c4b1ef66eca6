/*
 * Passes the triggers that the engine reports for one object to callbacks, which receive that
 * object. Handle picks the delegate for a trigger, HandleDrag serves drags, and a delegate that is
 * null is skipped. Assigning a field with = drops earlier listeners, += keeps them.
 */
using Engine.Scenes;
using Engine.Ui;
using Game;

namespace GGUI;

/// <summary>Like <see cref="GKUIEventTriggerListener"/>, but <see cref="onDrag"/> gets the object instead of the event.</summary>
public sealed class EventTriggerListener : EventTrigger
{
    public Action<SceneObject>? onClick;
    public Action<SceneObject>? onDown;
    public Action<SceneObject>? onEnter;
    public Action<SceneObject>? onExit;
    public Action<SceneObject>? onUp;
    public Action<SceneObject>? onSelect;
    public Action<SceneObject>? onUpdateSelect;
    public Action<SceneObject>? onDrag;

    public static EventTriggerListener Get(SceneObject go) => go.GetOrAdd<EventTriggerListener>();

    /// <summary>
    /// A trigger without its own arm ends in onUpdateSelect.
    /// </summary>
    protected override void Handle(Trigger trigger) => (trigger switch
    {
        Trigger.Click => onClick,
        Trigger.Down => onDown,
        Trigger.Enter => onEnter,
        Trigger.Exit => onExit,
        Trigger.Up => onUp,
        Trigger.Select => onSelect,
        _ => onUpdateSelect,
    })?.Invoke(Object);

    protected override void HandleDrag(EventContext context) => onDrag?.Invoke(Object);
}
