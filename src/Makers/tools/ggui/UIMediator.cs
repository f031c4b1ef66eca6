using Engine.Assets;

namespace Game;

/// <summary>What a screen does, apart from how it looks: that is a template of the content, seen through a view.</summary>
/// <typeparam name="TView">Named as its template.</typeparam>
public abstract class UIMediator<TView> where TView : UISkin, new()
{
    const string UIResURLResourcesPrefix = "Prefabs/UI/";

    /// <summary>None while the screen is closed.</summary>
    TView? view;

    /// <summary>Without a template nothing opens, as the log says.</summary>
    public void Open()
    {
        if (GK.LoadResource<ObjectTemplate>(UIResURLResourcesPrefix + typeof(TView).Name) is not { } template)
            return;
        view = new TView();
        view.Wrap(template.Instantiate());
        bindComponent(view);
    }

    public void Destory()
    {
        GK.Destroy(view?.Skin);
        view = null;
    }

    /// <summary>Listens to the parts of the view.</summary>
    protected abstract void bindComponent(TView view);
}
