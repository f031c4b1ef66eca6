using Engine.Kit;
using Engine.Scenes;
using Game;

namespace GGUI;

/// <summary>
/// An object of a template, as code sees it: its parts stand in fields with a <see cref="UIComponentAttribute"/>, which are skins or
/// components. Whoever listens for one of the messages of <see cref="UITouchMsg"/> hears what the pointer does with it.
/// </summary>
public class UISkin : InjectBase
{
    public const string Bound = "event_bindComponent";
    public const string Unbound = "event_unbindComponent";

    /// <summary>What raises the messages of the pointer that somebody listens for, by their names.</summary>
    readonly Dictionary<string, UITouchMsg> touchMessages = [];

    SceneObject? skinObject;

    /// <summary>None before the template is there.</summary>
    public virtual SceneObject? Skin => skinObject;

    /// <summary>All parts are in their places.</summary>
    public virtual void bindComponent() => DispatchEvent(Bound);

    public virtual void unbindComponent() => DispatchEvent(Unbound);

    public override void AddEventListener(string type, Action<GEvent>? listener, int count = -1)
    {
        base.AddEventListener(type, listener, count);
        if (UITouchMsg.GetTouchTypeByMsg(type) is not { } raiser || touchMessages.ContainsKey(type))
            return;
        var touched = skinObject ?? throw new InvalidOperationException($"{GetType().Name} has nothing yet that could be touched");
        var found = touchMessages[type] = (UITouchMsg)(touched.Components.FirstOrDefault(raiser.IsInstanceOfType)
            ?? touched.Add((Component)Activator.CreateInstance(raiser)!));
        found.AddEventListener(type, e => DispatchEvent(type, e.Data));
    }

    /// <exception cref="InvalidOperationException">The template has no such part.</exception>
    internal void Wrap(SceneObject skin)
    {
        skinObject = skin;
        Inject<UIComponentAttribute>((mark, type) => FindPart(skin, mark.PathName, type)
            ?? throw new InvalidOperationException($"\"{skin.Name}\" has no {type.Name} at \"{mark.PathName}\""));
        bindComponent();
    }

    static object? FindPart(SceneObject skin, string path, Type type)
    {
        var place = path.Length == 0 ? skin : skin.Transform.Find(path)?.Object;
        if (place == null || !type.IsSubclassOf(typeof(UISkin)))
            return place?.Components.FirstOrDefault(type.IsInstanceOfType);
        var part = (UISkin)Activator.CreateInstance(type)!;
        part.Wrap(place);
        return part;
    }
}

/// <summary>A part with parts of its own.</summary>
public class UIPanel : UISkin;

/// <summary>Tells of each click, also of those that keys make.</summary>
public class UIButton : UISkin
{
    public const string Clicked = "event_button_click";

    public override void bindComponent()
    {
        Skin!.Get<Button>()!.Clicked += () => DispatchEvent(Clicked);
        base.bindComponent();
    }
}
