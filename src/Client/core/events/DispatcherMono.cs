/*
 * Gives components the named events of a Dispatcher by forwarding each call to a private one. The
 * component is passed as the sender, so listeners get it and not the inner object.
 */
using Engine.Scenes;

namespace Game;

/// <summary>A component that raises events.</summary>
[NotReplaceable]
public abstract class DispatcherMono : Component, IDispatcher
{
    readonly Dispatcher dispatcher;

    protected DispatcherMono() => dispatcher = new Dispatcher(this);

    public virtual void AddEventListener(string type, Action<GEvent>? listener, int count = -1) =>
        dispatcher.AddEventListener(type, listener, count);

    public virtual void RemoveEventListener(string type, Action<GEvent>? listener) =>
        dispatcher.RemoveEventListener(type, listener);

    public virtual void AddEventOnce(string type, Action<GEvent>? listener) => dispatcher.AddEventOnce(type, listener);

    public virtual void ClearEvent() => dispatcher.ClearEvent();

    /// <summary>
    /// The inner dispatcher's overloads call each other, not the methods here. Overriding this one
    /// therefore doesn't intercept events raised by name; override those overloads too.
    /// </summary>
    public virtual bool DispatchEvent(GEvent? e) => dispatcher.DispatchEvent(e);

    public virtual bool DispatchEvent(IDispatcher? sender, GEvent? e) => dispatcher.DispatchEvent(sender, e);

    public virtual bool DispatchEvent(string type, object? data = null) => dispatcher.DispatchEvent(type, data);

    public virtual bool DispatchEvent(IDispatcher? sender, string type, object? data = null) =>
        dispatcher.DispatchEvent(sender, type, data);

    public virtual IEventListener GetEventListener(string type) => dispatcher.GetEventListener(type);

    public virtual bool HasEventListener(string type) => dispatcher.HasEventListener(type);
}
