namespace Engine.Scenes;

/// <summary>All scene objects there are, and their frame.</summary>
public static class World
{
    static readonly List<SceneObject> objects = [];
    static readonly List<SceneObject> doomed = [];
    static readonly FrameList starting = new();
    static readonly FrameList framing = new();
    static readonly FrameList stepping = new();
    static readonly FrameList lateFraming = new();

    /// <summary>From the oldest to the newest.</summary>
    public static IReadOnlyList<SceneObject> Objects => objects;

    /// <summary>The oldest active object of that name, or at the end of a path of names such as "level/door/root".</summary>
    public static SceneObject? Find(string path)
    {
        foreach (var found in objects)
        {
            if (found.ActiveInScene && found.Transform.IsAt(path))
                return found;
        }
        return null;
    }

    /// <summary>The first one on an active object, from the oldest object on.</summary>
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
    /// One frame: starts, frames, stepwise tasks, late frames, then what was to be destroyed or loaded.
    /// </summary>
    public static void Frame()
    {
        starting.Walk(static component =>
        {
            if (component.Running && !component.Started)
                Start(component);
            return false;
        });
        framing.Walk(static component =>
        {
            if (component.Running)
                component.Call(Component.Moment.Frame);
            return component.Alive;
        });
        stepping.Walk(static component => component.StepRoutines());
        lateFraming.Walk(static component =>
        {
            if (component.Running)
                component.Call(Component.Moment.LateFrame);
            return component.Alive;
        });
        DestroyDoomed();
        SceneLoader.LoadWaiting();
    }

    /// <summary>Destroys everything, as the program's end does.</summary>
    public static void Clear()
    {
        while (objects.Count > 0)
            objects[^1].DestroyNow();
        doomed.Clear();
    }

    /// <summary>Destroys what doesn't survive the loading of another scene.</summary>
    internal static void ClearScene()
    {
        for (int i = objects.Count - 1; i >= 0; i--)
        {
            // One that is destroyed takes others with it.
            if (i < objects.Count && objects[i] is { Transform.Parent: null, Persistent: false } old)
                old.DestroyNow();
        }
    }

    internal static void Add(SceneObject added) => objects.Add(added);

    /// <summary>Ids only grow, so that the object is found quickly among thousands.</summary>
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

    internal static void DestroyLater(SceneObject which) => doomed.Add(which);

    internal static void AddStarting(Component component) => starting.Add(component);

    internal static void AddStepping(Component component) => stepping.Add(component);

    static void Start(Component component)
    {
        component.Start();
        var (frame, lateFrame) = FrameCalls.Of(component.GetType());
        if (frame)
            framing.Add(component);
        if (lateFrame)
            lateFraming.Add(component);
    }

    static void DestroyDoomed()
    {
        for (int i = 0; i < doomed.Count; i++)
            doomed[i].DestroyNow();
        doomed.Clear();
    }
}
