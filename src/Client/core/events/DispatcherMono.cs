using Engine.Scenes;

namespace Game;

/// <summary>A component of a scene object that others can listen to.</summary>
[NotReplaceable]
public abstract class DispatcherMono : Component, IDispatcher
{
    readonly Dispatcher mDispatcher;

    protected DispatcherMono() => mDispatcher = new Dispatcher(this);

    public virtual void AddEventListener(string type, Action<GEvent>? listener, int count = -1) =>
        mDispatcher.AddEventListener(type, listener, count);

    public virtual void RemoveEventListener(string type, Action<GEvent>? listener) =>
        mDispatcher.RemoveEventListener(type, listener);

    public virtual void AddEventOnce(string type, Action<GEvent>? listener) => mDispatcher.AddEventOnce(type, listener);

    public virtual void ClearEvent() => mDispatcher.ClearEvent();

    public virtual bool DispatchEvent(GEvent? e) => mDispatcher.DispatchEvent(e);

    public virtual bool DispatchEvent(IDispatcher? sender, GEvent? e) => mDispatcher.DispatchEvent(sender, e);

    public virtual bool DispatchEvent(string type, object? data = null) => mDispatcher.DispatchEvent(type, data);

    public virtual bool DispatchEvent(IDispatcher? sender, string type, object? data = null) =>
        mDispatcher.DispatchEvent(sender, type, data);

    public virtual IEventListener GetEventListener(string type) => mDispatcher.GetEventListener(type);

    public virtual bool HasEventListener(string type) => mDispatcher.HasEventListener(type);
}
