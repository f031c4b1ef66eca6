using System.Collections;

namespace Engine.Scenes;

/// <summary>
/// Copies an object with its children and components. References within the original become references within the copy.
/// </summary>
sealed class TreeCopy
{
    readonly Dictionary<object, object> copies = new(ReferenceEqualityComparer.Instance);
    readonly List<(Component Original, Component Copy)> components = [];
    SceneObject? root;

    public SceneObject Copy(SceneObject original, Transform? parent)
    {
        var copy = CopyObject(original, parent);
        foreach (var (from, to) in components)
        {
            foreach (var setting in Setting.Of(from.GetType()))
                setting.Set(to, MapReferences(setting.Get(from), copies));
        }
        // Components may refer to each other, so wake them only after all properties are set.
        foreach (var (_, component) in components)
        {
            if (component.Alive)
                component.Wake();
        }
        return copy;
    }

    SceneObject CopyObject(SceneObject original, Transform? parent)
    {
        var copy = new SceneObject(original.Name, parent) { Active = original.Active, Layer = original.Layer };
        copy.Transform.CopyLocalTransform(original.Transform);
        root ??= copy;
        copies[original] = copy;
        copies[original.Transform] = copy.Transform;
        foreach (var component in original.Components)
        {
            var added = (Component)Activator.CreateInstance(component.GetType())!;
            copy.Attach(added);
            copies[component] = added;
            components.Add((component, added));
        }
        foreach (var child in original.Transform.Children)
        {
            // The new parent may be within the original, which then contains the copy.
            if (child.Object != root)
                CopyObject(child.Object, copy.Transform);
        }
        return copy;
    }

    /// <summary>Maps objects and components to their copies, and copies lists. Other values are shared.</summary>
    internal static object? MapReferences(object? value, IReadOnlyDictionary<object, object> copies)
    {
        switch (value)
        {
            case SceneObject or Transform or Component:
                return copies.GetValueOrDefault(value, value);
            case Array array:
                var copy = (Array)array.Clone();
                for (int i = 0; copy.Rank == 1 && i < copy.Length; i++)
                    copy.SetValue(MapReferences(copy.GetValue(i), copies), i);
                return copy;
            case IList list:
                var newList = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (object? item in list)
                    newList.Add(MapReferences(item, copies));
                return newList;
            default:
                return value;
        }
    }
}
