using Engine.Scenes;

namespace Engine.Assets;

/// <summary>A scene object with its children and components that can be made any number of times.</summary>
[ForScripts]
public sealed class ObjectTemplate
{
    readonly ObjectText text;
    readonly List<ComponentPlan> components = [];
    readonly List<ObjectTemplate> children = [];

    internal ObjectTemplate(ObjectText text, AssetParts parts)
    {
        this.text = text;
        foreach (var (type, settings) in text.Components)
            components.Add(new ComponentPlan(type, settings, parts));
        foreach (var child in text.Children)
            children.Add(new ObjectTemplate(child, parts));
    }

    public string Name => text.Name;

    /// <summary>Adds a new object to the scene.</summary>
    public SceneObject Instantiate(Transform? parent = null)
    {
        var made = new List<Component>();
        var root = Make(parent, made);
        // A component may look for any other part of the tree: nobody wakes before all is there.
        foreach (var component in made)
        {
            if (component.Alive)
                component.Wake();
        }
        return root;
    }

    internal void Finish(AssetParts parts)
    {
        foreach (var component in components)
            component.Finish(parts);
        foreach (var child in children)
            child.Finish(parts);
    }

    SceneObject Make(Transform? parent, List<Component> made)
    {
        int layer = text.Layer == "" ? 0 : Layers.Number(text.Layer);
        if (layer < 0)
        {
            Log.Error($"The template of \"{Name}\" names the unknown layer \"{text.Layer}\"");
            layer = 0;
        }
        var result = new SceneObject(Name, parent) { Active = text.Active, Layer = layer };
        result.Transform.LocalPosition = text.Position;
        result.Transform.LocalEulerAngles = text.Angles;
        result.Transform.LocalScale = text.Scale;
        foreach (var component in components)
            made.Add(component.Make(result));
        foreach (var child in children)
            child.Make(result.Transform, made);
        return result;
    }
}
