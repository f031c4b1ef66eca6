using Game;

namespace GGUI;

/// <summary>What a screen does, apart from how it looks: that is its view, in the field with a <see cref="ViewAttribute"/>.</summary>
public abstract class UIMediator : InjectBase
{
    public bool isDestroied { get; private set; }

    /// <summary>None before it opens, and after it has gone.</summary>
    public UIView? View { get; private set; }

    /// <param name="success_">There is such a template.</param>
    public virtual void OnLoadedCompleted(bool success_) { }

    public virtual void Destory()
    {
        if (isDestroied)
            return;
        isDestroied = true;
        unbindComponent();
        OnDestroy();
        View?.Destroy(false);
        View = null;
        UIManager.Instance.Del(this);
    }

    /// <summary>Its view is about to go.</summary>
    public virtual void OnDestroy()
    {
        View?.RemoveEventListener(UISkin.Bound, OnViewMsgReceiver);
        View?.RemoveEventListener(UISkin.Unbound, OnViewMsgReceiver);
    }

    /// <summary>Listens to the parts of the view, which are there now.</summary>
    public virtual void bindComponent() { }

    public virtual void unbindComponent() { }

    public void OnViewMsgReceiver(GEvent e)
    {
        if (e.Type == UISkin.Bound)
            bindComponent();
        else if (e.Type == UISkin.Unbound)
            unbindComponent();
    }

    /// <summary>Makes the view, which shows nothing yet.</summary>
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
