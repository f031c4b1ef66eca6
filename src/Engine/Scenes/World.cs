namespace Engine.Scenes;

/// <summary>All scene objects there are, and their frame.</summary>
public static class World
{
    static readonly List<SceneObject> objects = [];
    static readonly List<Component> components = [];
    static readonly List<SceneObject> doomed = [];

    public static IReadOnlyList<SceneObject> Objects => objects;

    public static SceneObject? Find(string name)
    {
        foreach (var found in objects)
        {
            if (found.ActiveInScene && found.Name == name)
                return found;
        }
        return null;
    }

    /// <summary>One frame: starts, frames, stepwise tasks, late frames, then what was to be destroyed.</summary>
    public static void Frame()
    {
        // Components added meanwhile join in at the next frame.
        int count = components.Count;
        for (int i = 0; i < count; i++)
            components[i].StartOnce();
        for (int i = 0; i < count; i++)
            components[i].Frame();
        for (int i = 0; i < count; i++)
            components[i].StepRoutines();
        for (int i = 0; i < count; i++)
            components[i].LateFrame();
        for (int i = 0; i < doomed.Count; i++)
            doomed[i].DestroyNow();
        doomed.Clear();
        components.RemoveAll(static component => !component.Alive);
    }

    /// <summary>Destroys everything, as the program's end does.</summary>
    public static void Clear()
    {
        while (objects.Count > 0)
            objects[^1].DestroyNow();
        components.Clear();
        doomed.Clear();
    }

    internal static void Add(SceneObject added) => objects.Add(added);

    internal static void Add(Component added) => components.Add(added);

    internal static void Remove(SceneObject removed) => objects.Remove(removed);

    internal static void DestroyLater(SceneObject which) => doomed.Add(which);
}
