namespace Engine.Scenes;

/// <summary>Contains all scene objects and updates them in each frame.</summary>
public static class World
{
    static readonly List<SceneObject> objects = [];
    static readonly List<SceneObject> toDestroy = [];
    static readonly FrameList startingComponents = new();
    static readonly FrameList frameComponents = new();
    static readonly FrameList componentsWithRoutines = new();
    static readonly FrameList lateFrameComponents = new();

    /// <summary>From the oldest to the newest.</summary>
    public static IReadOnlyList<SceneObject> Objects => objects;

    /// <summary>Finds the oldest active object by its name, or by a path such as "level/door/root".</summary>
    public static SceneObject? Find(string path)
    {
        foreach (var found in objects)
        {
            if (found.ActiveInScene && found.Transform.MatchesPath(path))
                return found;
        }
        return null;
    }

    /// <summary>Finds a component of an active object, starting with the oldest one.</summary>
    public static T? Find<T>() where T : class
    {
        foreach (var found in objects)
        {
            if (found.ActiveInScene && found.Get<T>() is { } component)
                return component;
        }
        return null;
    }

    /// <summary>
    /// Updates all components: OnStart, OnFrame, coroutines and OnLateFrame. Then, destroys objects and loads a new scene if
    /// this was requested.
    /// </summary>
    public static void Frame()
    {
        startingComponents.ForEach(static component =>
        {
            if (component.Running && !component.Started)
                Start(component);
            return false;
        });
        frameComponents.ForEach(static component =>
        {
            if (component.Running)
                component.Call(Component.Callback.Frame);
            return component.Alive;
        });
        componentsWithRoutines.ForEach(static component => component.StepRoutines());
        lateFrameComponents.ForEach(static component =>
        {
            if (component.Running)
                component.Call(Component.Callback.LateFrame);
            return component.Alive;
        });
        DestroyPending();
        SceneLoader.LoadPending();
    }

    /// <summary>Destroys all objects, at the end of the program.</summary>
    public static void Clear()
    {
        while (objects.Count > 0)
            objects[^1].DestroyNow();
        toDestroy.Clear();
    }

    /// <summary>Destroys the objects that aren't persistent.</summary>
    internal static void ClearScene()
    {
        for (int i = objects.Count - 1; i >= 0; i--)
        {
            // Destroying an object may destroy others.
            if (i < objects.Count && objects[i] is { Transform.Parent: null, Persistent: false } old)
                old.DestroyNow();
        }
    }

    internal static void Add(SceneObject added) => objects.Add(added);

    /// <summary>Uses a binary search, because the list is sorted by id and may contain thousands of objects.</summary>
    internal static void Remove(SceneObject removed)
    {
        int low = 0;
        int high = objects.Count - 1;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (objects[middle].Id < removed.Id)
                low = middle + 1;
            else
                high = middle;
        }
        objects.RemoveAt(low);
    }

    internal static void DestroyLater(SceneObject removed) => toDestroy.Add(removed);

    internal static void AddStarting(Component component) => startingComponents.Add(component);

    internal static void AddWithRoutines(Component component) => componentsWithRoutines.Add(component);

    static void Start(Component component)
    {
        component.Start();
        var (frame, lateFrame) = FrameCalls.Of(component.GetType());
        if (frame)
            frameComponents.Add(component);
        if (lateFrame)
            lateFrameComponents.Add(component);
    }

    static void DestroyPending()
    {
        for (int i = 0; i < toDestroy.Count; i++)
            toDestroy[i].DestroyNow();
        toDestroy.Clear();
    }
}
