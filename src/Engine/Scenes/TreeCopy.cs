using System.Collections;

namespace Engine.Scenes;

/// <summary>Copies an object with everything below it, so that the copies refer to each other as the originals do.</summary>
sealed class TreeCopy
{
    readonly Dictionary<object, object> copies = new(ReferenceEqualityComparer.Instance);
    readonly List<(Component Original, Component Copy)> components = [];

    public SceneObject Make(SceneObject original, Transform? parent)
    {
        var copy = MakeObject(original, parent);
        foreach (var (from, to) in components)
        {
            foreach (var setting in Setting.Of(from.GetType()))
                setting.Set(to, Translate(setting.Get(from), copies));
        }
        // Settings may refer to any part of the tree: nobody wakes before all are set.
        foreach (var (_, component) in components)
        {
            if (component.Alive)
                component.Wake();
        }
        return copy;
    }

    SceneObject MakeObject(SceneObject original, Transform? parent)
    {
        var copy = new SceneObject(original.Name, parent) { Active = original.Active, Layer = original.Layer };
        copy.Transform.TakeLocalPlace(original.Transform);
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
            MakeObject(child.Object, copy.Transform);
        return copy;
    }

    /// <summary>Parts of the tree become their copies and lists are copied; all else is shared.</summary>
    internal static object? Translate(object? value, IReadOnlyDictionary<object, object> copies)
    {
        switch (value)
        {
            case SceneObject or Transform or Component:
                return copies.GetValueOrDefault(value, value);
            case Array array:
                var copy = (Array)array.Clone();
                for (int i = 0; copy.Rank == 1 && i < copy.Length; i++)
                    copy.SetValue(Translate(copy.GetValue(i), copies), i);
                return copy;
            case IList list:
                var newList = (IList)Activator.CreateInstance(list.GetType())!;
                foreach (object? item in list)
                    newList.Add(Translate(item, copies));
                return newList;
            default:
                return value;
        }
    }
}
