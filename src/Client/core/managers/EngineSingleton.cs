using Engine.Scenes;

namespace Game;

/// <summary>A component of which there is one, on an object that survives the change of scenes.</summary>
[NotReplaceable]
public abstract class EngineSingleton<T> : Component where T : EngineSingleton<T>, new()
{
    /// <summary>One that is in the scene already, or a new one.</summary>
    public static T Instance
    {
        get
        {
            if (Singletons.Find<T>() is { Alive: true } known)
                return known;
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
