namespace Engine.Scenes;

/// <summary>A thing in the scene: a name, a place and the components that make it something.</summary>
public sealed class SceneObject
{
    readonly List<Component> components = [];
    bool active = true;

    public SceneObject(string name, Transform? parent = null)
    {
        Name = name;
        Transform = new Transform(this);
        World.Add(this);
        if (parent != null)
            Transform.SetParent(parent, keepWorldPlace: false);
    }

    public string Name { get; set; }

    public Transform Transform { get; }

    public IReadOnlyList<Component> Components => components;

    /// <summary>False once destroyed; all members stay safe to read.</summary>
    public bool Alive { get; private set; } = true;

    /// <summary>Number of the layer by which cameras choose what they see.</summary>
    public int Layer { get; set; }

    /// <summary>Survives the loading of another scene. Counts on objects without a parent.</summary>
    public bool Persistent { get; set; }

    public bool Active
    {
        get => active;
        set
        {
            if (active == value)
                return;
            active = value;
            Refresh();
        }
    }

    /// <summary>Active, and all its parents too.</summary>
    public bool ActiveInScene { get; private set; } = true;

    public T Add<T>() where T : Component, new() => (T)Add(new T());

    public Component Add(Component component)
    {
        component.Object = this;
        components.Add(component);
        World.Add(component);
        component.Wake();
        return component;
    }

    public T? Get<T>() where T : class
    {
        foreach (var component in components)
        {
            if (component is T found)
                return found;
        }
        return null;
    }

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>Destroys it with its children at the end of this frame.</summary>
    public void Destroy() => World.DestroyLater(this);

    public void DestroyNow()
    {
        if (!Alive)
            return;
        Alive = false;
        while (Transform.Children.Count > 0)
            Transform.Children[^1].Object.DestroyNow();
        while (components.Count > 0)
            components[^1].Destroy();
        Transform.SetParent(null, keepWorldPlace: false);
        World.Remove(this);
    }

    internal void Forget(Component component) => components.Remove(component);

    internal void ParentChanged() => Refresh();

    void Refresh()
    {
        bool now = active && (Transform.Parent?.Object.ActiveInScene ?? true);
        if (now == ActiveInScene)
            return;
        ActiveInScene = now;
        for (int i = 0; i < components.Count; i++)
            components[i].Refresh();
        for (int i = 0; i < Transform.Children.Count; i++)
            Transform.Children[i].Object.Refresh();
    }
}
