using Engine;
using Engine.Assets;
using Engine.Kit;
using Engine.Scenes;
using Game;

namespace GGUI;

/// <summary>Opens the screens that are made of a <see cref="UIMediator"/> and a <see cref="UIView"/>, and knows which are open.</summary>
public sealed class UIManager : Singleton<UIManager>
{
    readonly Dictionary<string, SceneObject> layers = [];
    readonly List<UIMediator> mediators = [];
    SceneObject? root;

    /// <summary>The game brings its templates; else they are looked for where updates put them.</summary>
    public bool BLoadLocalPrefab { get; set; } = true;

    public string ResURLPrefix { get; set; } = "/ui/uiPrefab/";

    /// <summary>What somebody works on in an editor comes before what the game has.</summary>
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

    /// <summary>Forgets a screen that is gone.</summary>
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

    /// <summary>Those that were asked for later lie above the others.</summary>
    SceneObject GetLayer(string name)
    {
        // Another scene takes them all with it.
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
