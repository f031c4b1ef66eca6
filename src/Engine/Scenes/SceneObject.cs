namespace Engine.Scenes;

/// <summary>A thing in the scene: a name, a place and the components that make it something.</summary>
[ForScripts]
public sealed class SceneObject
{
    static int lastId;

    readonly List<Component> components = [];
    bool active = true;

    public SceneObject(string name, Transform? parent = null)
    {
        Name = name;
        Transform = new Transform(this);
        if (parent != null)
            Transform.SetParent(parent, keepWorldPlace: false);
        World.Add(this);
    }

    /// <summary>Differs from that of all other objects of this run, and grows with each new one.</summary>
    public int Id { get; } = ++lastId;

    public string Name { get; set; }

    public Transform Transform { get; }

    public IReadOnlyList<Component> Components => components;

    /// <summary>False once destroyed; all members stay safe to read.</summary>
    public bool Alive { get; private set; } = true;

    /// <summary>Number of the layer by which cameras choose what they see (see <see cref="Layers"/>).</summary>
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
        Attach(component);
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

    /// <summary>The first one on the object itself or below it.</summary>
    /// <param name="inactiveToo">Look on inactive objects as well.</param>
    public T? GetInChildren<T>(bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && !ActiveInScene)
            return null;
        var found = Get<T>();
        for (int i = 0; i < Transform.Children.Count && found == null; i++)
            found = Transform.Children[i].Object.GetInChildren<T>(inactiveToo);
        return found;
    }

    /// <summary>Adds all there are on the object itself and below it to a list.</summary>
    /// <param name="inactiveToo">Look on inactive objects as well.</param>
    public void CollectInChildren<T>(List<T> into, bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && !ActiveInScene)
            return;
        foreach (var component in components)
        {
            if (component is T found)
                into.Add(found);
        }
        for (int i = 0; i < Transform.Children.Count; i++)
            Transform.Children[i].Object.CollectInChildren(into, inactiveToo);
    }

    /// <summary>Puts it on a layer, with everything below it.</summary>
    public void SetLayerOfAll(int layer)
    {
        Layer = layer;
        foreach (var child in Transform.Children)
            child.Object.SetLayerOfAll(layer);
    }

    /// <summary>
    /// Makes another object like this one, with copies of its components and of everything below it. What they refer to
    /// within this object, the copies refer to within the new one.
    /// </summary>
    public SceneObject Copy(Transform? parent = null) => new TreeCopy().Make(this, parent);

    /// <summary>Destroys it with its children at the end of this frame.</summary>
    public void Destroy() => World.DestroyLater(this);

    public void DestroyNow()
    {
        if (!Alive)
            return;
        Alive = false;
        Refresh();
        // Whoever is told may destroy or add others, this object's parents too.
        while (LastAliveChild() is { } child)
            child.DestroyNow();
        while (components.Count > 0)
            components[^1].Destroy();
        Transform.SetParent(null, keepWorldPlace: false);
        World.Remove(this);
    }

    /// <summary>Adds a component without waking it.</summary>
    internal void Attach(Component component)
    {
        if (!Alive)
            throw new InvalidOperationException($"\"{Name}\" was destroyed and takes no components");
        component.Object = this;
        components.Add(component);
    }

    internal void Forget(Component component) => components.Remove(component);

    internal void ParentChanged() => Refresh();

    SceneObject? LastAliveChild()
    {
        for (int i = Transform.Children.Count - 1; i >= 0; i--)
        {
            if (Transform.Children[i].Object.Alive)
                return Transform.Children[i].Object;
        }
        return null;
    }

    void Refresh()
    {
        bool now = Alive && active && (Transform.Parent?.Object.ActiveInScene ?? true);
        if (now == ActiveInScene)
            return;
        ActiveInScene = now;
        for (int i = 0; i < components.Count; i++)
        {
            int count = components.Count;
            components[i].Refresh();
            // Somebody was removed meanwhile, and others moved up. Those who know already aren't told twice.
            if (components.Count < count)
                i = -1;
        }
        for (int i = 0; i < Transform.Children.Count; i++)
        {
            int count = Transform.Children.Count;
            Transform.Children[i].Object.Refresh();
            if (Transform.Children.Count < count)
                i = -1;
        }
    }
}
