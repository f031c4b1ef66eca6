using Engine;
using Engine.Assets;
using Engine.Kit;
using Engine.Scenes;
using Game;

namespace GGUI;

/// <summary>
/// Opens screens, which consist of a <see cref="UIMediator"/> and a <see cref="UIView"/>, and knows which are open.
/// </summary>
public sealed class UIManager : Singleton<UIManager>
{
    readonly Dictionary<string, SceneObject> layers = [];
    readonly List<UIMediator> mediators = [];
    SceneObject? root;

    /// <summary>Whether to load the templates that come with the game. Otherwise, downloaded ones are used.</summary>
    public bool BLoadLocalPrefab { get; set; } = true;

    public string ResURLPrefix { get; set; } = "/ui/uiPrefab/";

    /// <summary>In editors, the templates in this folder are tried first.</summary>
    public string UIResURLEditorPrefix { get; set; } = "Assets/Exports/Prefabs/UI/";

    public string UIResURLResourcesPrefix { get; set; } = "Prefabs/UI/";

    public IReadOnlyList<UIMediator> Mediators => mediators;

    public T Open<T>() where T : UIMediator, new()
    {
        var mediator = new T();
        var view = mediator.MakeView();
        mediators.Add(mediator);
        var template = FindTemplate(view.mResName);
        if (template != null)
            view.Wrap(template.Instantiate(GetLayer(view.mLayer).Transform));
        mediator.OnLoadedCompleted(template != null);
        return mediator;
    }

    /// <summary>Removes a closed screen from the list.</summary>
    public void Del(UIMediator mediator) => mediators.Remove(mediator);

    ObjectTemplate? FindTemplate(string name)
    {
        string[] prefixes = !BLoadLocalPrefab ? [ResURLPrefix]
            : EditorState.IsEditor ? [UIResURLEditorPrefix, UIResURLResourcesPrefix] : [UIResURLResourcesPrefix];
        foreach (string prefix in prefixes)
        {
            if (GK.TryLoadResource<ObjectTemplate>(prefix + name) is { } found)
                return found;
        }
        Log.Warning($"There is no template \"{name}\" in {string.Join(" or ", prefixes)}");
        return null;
    }

    /// <summary>Layers that were created later are above the others.</summary>
    SceneObject GetLayer(string name)
    {
        // A scene change destroys all layers.
        if (root is not { Alive: true })
        {
            layers.Clear();
            root = new SceneObject("UIRoot");
            root.Add<Area>();
        }
        if (!layers.TryGetValue(name, out var layer))
        {
            layer = layers[name] = new SceneObject(name, root.Transform);
            layer.Add<Area>();
        }
        return layer;
    }
}
