using Game;

namespace GGUI;

/// <summary>The logic of a screen. Subclasses declare its view, the visible part, as a field with a <see cref="ViewAttribute"/>.</summary>
public abstract class UIMediator : InjectBase
{
    public bool isDestroied { get; private set; }

    /// <summary>Null while the screen is closed.</summary>
    public UIView? View { get; private set; }

    /// <param name="success_">Whether the view's template exists.</param>
    public virtual void OnLoadedCompleted(bool success_) { }

    public virtual void Destory()
    {
        if (isDestroied)
            return;
        isDestroied = true;
        unbindComponent();
        OnDestroy();
        View?.Destroy(bImmediate_: false);
        View = null;
        UIManager.Instance.Del(this);
    }

    /// <summary>Called before the view is destroyed.</summary>
    public virtual void OnDestroy()
    {
        View?.RemoveEventListener(UISkin.Bound, OnViewMsgReceiver);
        View?.RemoveEventListener(UISkin.Unbound, OnViewMsgReceiver);
    }

    /// <summary>Called when the view's parts are available. Add listeners to them here.</summary>
    public virtual void bindComponent() { }

    public virtual void unbindComponent() { }

    public void OnViewMsgReceiver(GEvent e)
    {
        if (e.Type == UISkin.Bound)
            bindComponent();
        else if (e.Type == UISkin.Unbound)
            unbindComponent();
    }

    /// <summary>Creates the view without its template.</summary>
    internal UIView MakeView()
    {
        Inject<ViewAttribute>((_, type) => View = (UIView)Activator.CreateInstance(type)!);
        if (View == null)
            throw new InvalidOperationException($"{GetType().Name} has no field for its view");
        View.AddEventListener(UISkin.Bound, OnViewMsgReceiver);
        View.AddEventListener(UISkin.Unbound, OnViewMsgReceiver);
        return View;
    }
}
