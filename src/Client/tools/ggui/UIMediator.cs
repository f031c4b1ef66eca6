using Engine.Assets;

namespace Game;

/// <summary>What a screen does, apart from how it looks: that is a template of the content, seen through a view.</summary>
/// <typeparam name="TView">Named as its template.</typeparam>
[NotReplaceable]
public abstract class UIMediator<TView> where TView : UISkin, new()
{
    const string UIResURLResourcesPrefix = "Prefabs/UI/";

    /// <summary>While the screen is open.</summary>
    public TView? View { get; private set; }

    /// <returns>False when there is no such template, as the log says.</returns>
    public bool Open()
    {
        if (GK.LoadResource<ObjectTemplate>(UIResURLResourcesPrefix + typeof(TView).Name) is not { } template)
            return false;
        View = new TView();
        View.Wrap(template.Instantiate());
        bindComponent(View);
        return true;
    }

    /// <summary>Closes the screen.</summary>
    public void Destory()
    {
        GK.Destroy(View?.Skin);
        View = null;
    }

    /// <summary>Listens to the parts of the view.</summary>
    protected abstract void bindComponent(TView view);
}
