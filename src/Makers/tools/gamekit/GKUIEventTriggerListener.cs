using Engine.Kit;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Tells whoever sets its fields what the pointer does with an object.</summary>
public sealed class GKUIEventTriggerListener : Component
{
    public Action<SceneObject>? OnClick;
    public Action<EventContext>? OnDrag;
    public Action<SceneObject>? OnDown;
    public Action<SceneObject>? OnEnter;
    public Action<SceneObject>? OnExit;
    public Action<SceneObject>? OnUp;

    /// <summary>It has got the focus.</summary>
    public Action<SceneObject>? OnSelectd;

    /// <summary>Each frame as long as it has the focus.</summary>
    public Action<SceneObject>? OnUpdateSelect;

    bool selected;

    public static GKUIEventTriggerListener Get(SceneObject go) => go.GetOrAdd<GKUIEventTriggerListener>();

    protected override void OnWake()
    {
        var area = Object.GetOrAdd<Area>();
        area.On(UIEvent.Click).Add(_ => OnClick?.Invoke(Object));
        area.On(UIEvent.TouchMove).Add(context => OnDrag?.Invoke(context));
        area.On(UIEvent.TouchBegin).Add(context =>
        {
            context.CaptureTouch();
            OnDown?.Invoke(Object);
        });
        area.On(UIEvent.TouchEnd).Add(_ => OnUp?.Invoke(Object));
        area.On(UIEvent.RollOver).Add(_ => OnEnter?.Invoke(Object));
        area.On(UIEvent.RollOut).Add(_ => OnExit?.Invoke(Object));
        area.On(UIEvent.FocusIn).Add(_ =>
        {
            selected = true;
            OnSelectd?.Invoke(Object);
        });
        area.On(UIEvent.FocusOut).Add(_ => selected = false);
    }

    protected override void OnFrame()
    {
        if (selected)
            OnUpdateSelect?.Invoke(Object);
    }
}
