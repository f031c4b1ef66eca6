using Engine.Scenes;

namespace Game;

/// <summary>A component with a single instance, on an object that survives scene changes.</summary>
[NotReplaceable]
public abstract class EngineSingleton<T> : Component where T : EngineSingleton<T>, new()
{
    /// <summary>Creates the component if there is none in the scene.</summary>
    public static T Instance
    {
        get
        {
            if (Singletons.Find<T>() is { Alive: true } existing)
                return existing;
            return Singletons.Put(Find() ?? new SceneObject("").Add<T>());
        }
    }

    protected override void OnWake()
    {
        Object.Persistent = true;
        if (Singletons.Find<T>() is { Alive: true })
            Object.Destroy();
        else
            Singletons.Put((T)this);
    }

    static T? Find()
    {
        foreach (var found in World.Objects)
        {
            if (found.Get<T>() is { } component)
                return component;
        }
        return null;
    }
}
