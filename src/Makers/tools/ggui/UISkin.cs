using System.Reflection;
using Engine.Kit;
using Engine.Scenes;

namespace Game;

/// <summary>
/// An object of a template, as code sees it: its parts stand in fields with a <see cref="UIComponentAttribute"/>, which are skins or
/// components.
/// </summary>
public class UISkin : Dispatcher
{
    public SceneObject Skin { get; private set; } = null!;

    /// <exception cref="InvalidOperationException">The template has no such part.</exception>
    internal void Wrap(SceneObject skin)
    {
        Skin = skin;
        foreach (var field in GetType().GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic))
        {
            if (field.GetCustomAttribute<UIComponentAttribute>() is { PathName: var path })
            {
                field.SetValue(this, FindPart(path, field.FieldType)
                    ?? throw new InvalidOperationException($"\"{skin.Name}\" has no {field.FieldType.Name} at \"{path}\""));
            }
        }
        OnWrapped();
    }

    protected virtual void OnWrapped() { }

    object? FindPart(string path, Type type)
    {
        var place = path.Split('/', StringSplitOptions.RemoveEmptyEntries).Aggregate((Transform?)Skin.Transform,
            (above, name) => above?.Children.FirstOrDefault(child => child.Object.Name == name));
        if (place == null || !type.IsSubclassOf(typeof(UISkin)))
            return place?.Object.Components.FirstOrDefault(type.IsInstanceOfType);
        var part = (UISkin)Activator.CreateInstance(type)!;
        part.Wrap(place.Object);
        return part;
    }
}

/// <summary>Tells of each click on a button.</summary>
public sealed class UIButton : UISkin
{
    public const string Clicked = "event_button_click";

    protected override void OnWrapped() => Skin.Get<Button>()!.Clicked += () => DispatchEvent(Clicked);
}
