/*
 * Turns a parsed object tree into scene objects. The constructor mirrors the tree as component
 * plans and child templates, and Finish later hands the loaded parts down the same tree.
 * Instantiate then creates all objects, applies the plans and wakes the components, in that order.
 * The created objects aren't stored here, so one template can be instantiated repeatedly.
 */
using Engine.Scenes;

namespace Engine.Assets;

/// <summary>A template for scene objects with their components and children.</summary>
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

    /// <summary>Creates an object in the scene.</summary>
    public SceneObject Instantiate(Transform? parent = null)
    {
        var createdComponents = new List<(Component Component, ComponentPlan Plan)>();
        var root = Create(parent, createdComponents);
        foreach (var (component, plan) in createdComponents)
            plan.Apply(component, createdComponents.Select(static created => created.Component));
        // Components may refer to each other, so wake them only after all were created.
        foreach (var (component, _) in createdComponents)
        {
            // Waking an earlier component may run code that ends a later one, so this is checked
            // just before each call.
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

    /// <summary>
    /// Adds an object's own components before those of its children, so parents are woken first.
    /// </summary>
    SceneObject Create(Transform? parent, List<(Component, ComponentPlan)> createdComponents)
    {
        int layer = text.Layer == "" ? 0 : Layers.Find(text.Layer);
        // A negative index means that the name is unknown. The object is still created, on layer
        // 0.
        if (layer < 0)
        {
            Log.Error($"The template of \"{Name}\" has an unknown layer \"{text.Layer}\"");
            layer = 0;
        }
        var result = new SceneObject(Name, parent) { Active = text.Active, Layer = layer };
        result.Transform.LocalPosition = text.Position;
        result.Transform.LocalEulerAngles = text.Angles;
        result.Transform.LocalScale = text.Scale;
        foreach (var component in components)
            createdComponents.Add((component.Create(result), component));
        foreach (var child in children)
            child.Create(result.Transform, createdComponents);
        return result;
    }
}
