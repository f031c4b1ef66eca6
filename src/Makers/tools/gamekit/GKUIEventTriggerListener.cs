/*
 * Lets other code react to an object's pointer and focus events by setting delegates, without
 * deriving a class from EventTrigger. Delegates are looked up when an event arrives, so they can
 * be set or replaced at any time, and unset ones are skipped.
 */
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Calls delegates for the pointer and focus events of an object.</summary>
public sealed class GKUIEventTriggerListener : EventTrigger
{
    public Action<SceneObject>? OnClick;
    public Action<EventContext>? OnDrag;
    public Action<SceneObject>? OnDown;
    public Action<SceneObject>? OnEnter;
    public Action<SceneObject>? OnExit;
    public Action<SceneObject>? OnUp;
    public Action<SceneObject>? OnSelectd;
    public Action<SceneObject>? OnUpdateSelect;

    /// <summary>
    /// Repeated calls for one object share a listener, so assigning a delegate with = replaces what
    /// another caller has set.
    /// </summary>
    public static GKUIEventTriggerListener Get(SceneObject go) => go.GetOrAdd<GKUIEventTriggerListener>();

    protected override void Handle(Trigger trigger) => (trigger switch
    {
        Trigger.Click => OnClick,
        Trigger.Down => OnDown,
        Trigger.Enter => OnEnter,
        Trigger.Exit => OnExit,
        Trigger.Up => OnUp,
        Trigger.Select => OnSelectd,
        _ => OnUpdateSelect,
    })?.Invoke(Object);

    protected override void HandleDrag(EventContext context) => OnDrag?.Invoke(context);
}
