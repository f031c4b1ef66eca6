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

    Area area = null!;
    bool pressed;
    bool selected;

    public static GKUIEventTriggerListener Get(SceneObject go) => go.GetOrAdd<GKUIEventTriggerListener>();

    protected override void OnWake()
    {
        area = Object.GetOrAdd<Area>();
        area.On(UIEvent.Click).Add(_ => OnClick?.Invoke(Object));
        area.On(UIEvent.TouchMove).Add(context =>
        {
            if (pressed)
                OnDrag?.Invoke(context);
        });
        area.On(UIEvent.TouchBegin).Add(context =>
        {
            context.CaptureTouch();
            pressed = true;
            OnDown?.Invoke(Object);
        });
        area.On(UIEvent.TouchEnd).Add(_ =>
        {
            pressed = false;
            OnUp?.Invoke(Object);
        });
        area.On(UIEvent.RollOver).Add(_ => OnEnter?.Invoke(Object));
        area.On(UIEvent.RollOut).Add(_ => OnExit?.Invoke(Object));
    }

    protected override void OnFrame()
    {
        bool before = selected;
        selected = area.HasFocus;
        if (selected && !before)
            OnSelectd?.Invoke(Object);
        if (selected)
            OnUpdateSelect?.Invoke(Object);
    }
}
