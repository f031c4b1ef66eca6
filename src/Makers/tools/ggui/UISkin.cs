using Engine.Kit;
using Engine.Scenes;
using Game;

namespace GGUI;

/// <summary>
/// Gives code access to an object from a template. Fields with a <see cref="UIComponentAttribute"/> contain its parts, as skins
/// or components. Listeners can also be added for the events of <see cref="UITouchMsg"/>.
/// </summary>
public class UISkin : InjectBase
{
    public const string Bound = "event_bindComponent";
    public const string Unbound = "event_unbindComponent";

    /// <summary>The components that raise pointer events, by event.</summary>
    readonly Dictionary<string, UITouchMsg> touchMessages = [];

    SceneObject? skinObject;

    /// <summary>Null until the template is loaded.</summary>
    public virtual SceneObject? Skin => skinObject;

    /// <summary>Called when all fields are set.</summary>
    public virtual void bindComponent() => DispatchEvent(Bound);

    public virtual void unbindComponent() => DispatchEvent(Unbound);

    public override void AddEventListener(string type, Action<GEvent>? listener, int count = -1)
    {
        base.AddEventListener(type, listener, count);
        if (UITouchMsg.GetTouchTypeByMsg(type) is not { } raiser || touchMessages.ContainsKey(type))
            return;
        var touched = skinObject
            ?? throw new InvalidOperationException($"{GetType().Name} has no object yet that could receive pointer events");
        var found = touchMessages[type] = (UITouchMsg)(touched.Components.FirstOrDefault(raiser.IsInstanceOfType)
            ?? touched.Add((Component)Activator.CreateInstance(raiser)!));
        found.AddEventListener(type, e => DispatchEvent(type, e.Data));
    }

    /// <exception cref="InvalidOperationException">The template doesn't contain one of the parts.</exception>
    internal void Wrap(SceneObject skin)
    {
        skinObject = skin;
        Inject<UIComponentAttribute>((mark, type) => FindPart(skin, mark.PathName, type)
            ?? throw new InvalidOperationException($"\"{skin.Name}\" has no {type.Name} at \"{mark.PathName}\""));
        bindComponent();
    }

    static object? FindPart(SceneObject skin, string path, Type type)
    {
        var target = path.Length == 0 ? skin : skin.Transform.Find(path)?.Object;
        if (target == null || !type.IsSubclassOf(typeof(UISkin)))
            return target?.Components.FirstOrDefault(type.IsInstanceOfType);
        var part = (UISkin)Activator.CreateInstance(type)!;
        part.Wrap(target);
        return part;
    }
}

/// <summary>A part that contains other parts.</summary>
public class UIPanel : UISkin;

/// <summary>Raises an event for each click, even if it is made with the keyboard.</summary>
public class UIButton : UISkin
{
    public const string Clicked = "event_button_click";

    public override void bindComponent()
    {
        Skin!.Get<Button>()!.Clicked += () => DispatchEvent(Clicked);
        base.bindComponent();
    }
}
