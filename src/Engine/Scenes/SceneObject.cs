namespace Engine.Scenes;

/// <summary>An object in the scene. Its components define what it is.</summary>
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

    /// <summary>A unique id. Newer objects have higher ids.</summary>
    public int Id { get; } = ++lastId;

    public string Name { get; set; }

    public Transform Transform { get; }

    public IReadOnlyList<Component> Components => components;

    /// <summary>False after the object was destroyed. Its properties can still be read.</summary>
    public bool Alive { get; private set; } = true;

    /// <summary>See <see cref="Layers"/>.</summary>
    public int Layer { get; set; }

    /// <summary>Whether the object survives loading another scene. Only applies to objects without a parent.</summary>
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

    /// <summary>Whether the object and all its parents are active.</summary>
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

    /// <summary>Returns the first matching component of the object and its children, or null.</summary>
    /// <param name="inactiveToo">Whether to include inactive objects.</param>
    public T? GetInChildren<T>(bool inactiveToo = false) where T : class
    {
        if (!inactiveToo && !ActiveInScene)
            return null;
        var found = Get<T>();
        for (int i = 0; i < Transform.Children.Count && found == null; i++)
            found = Transform.Children[i].Object.GetInChildren<T>(inactiveToo);
        return found;
    }

    /// <summary>Adds all matching components of the object and its children to a list.</summary>
    /// <param name="inactiveToo">Whether to include inactive objects.</param>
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

    /// <summary>Sets the layer of the object and all its children.</summary>
    public void SetLayerOfAll(int layer)
    {
        Layer = layer;
        foreach (var child in Transform.Children)
            child.Object.SetLayerOfAll(layer);
    }

    /// <summary>
    /// Copies the object with its components and children. References within the original become references within the copy.
    /// </summary>
    public SceneObject Copy(Transform? parent = null) => new TreeCopy().Copy(this, parent);

    /// <summary>Destroys the object and its children at the end of the frame.</summary>
    public void Destroy() => World.DestroyLater(this);

    public void DestroyNow()
    {
        if (!Alive)
            return;
        Alive = false;
        Refresh();
        // OnDestroy may add children here, or destroy other objects, even the parent of this one.
        while (LastAliveChild() is { } child)
            child.DestroyNow();
        while (components.Count > 0)
            components[^1].Destroy();
        Transform.SetParent(null, keepWorldPlace: false);
        World.Remove(this);
    }

    /// <summary>Adds a component without calling its OnWake.</summary>
    internal void Attach(Component component)
    {
        if (!Alive)
            throw new InvalidOperationException($"\"{Name}\" was destroyed and can't get components");
        component.Object = this;
        components.Add(component);
    }

    internal void Detach(Component component) => components.Remove(component);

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
        bool shouldBeActive = Alive && active && (Transform.Parent?.Object.ActiveInScene ?? true);
        if (shouldBeActive == ActiveInScene)
            return;
        ActiveInScene = shouldBeActive;
        for (int i = 0; i < components.Count; i++)
        {
            int count = components.Count;
            components[i].Refresh();
            // A component was removed during the call, so the indices have changed. Start again. Refresh ignores components
            // that are already up to date.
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
