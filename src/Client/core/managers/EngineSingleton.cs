using Engine.Scenes;

namespace Game;

/// <summary>A component of which there is one, on an object that survives the change of scenes.</summary>
[NotReplaceable]
public abstract class EngineSingleton<T> : Component where T : EngineSingleton<T>, new()
{
    static T? _instance;

    /// <summary>One that is in the scene already, or a new one.</summary>
    public static T Instance
    {
        get
        {
            if (_instance is not { Alive: true })
                _instance = Find() ?? new SceneObject("").Add<T>();
            return _instance;
        }
    }

    protected override void OnWake()
    {
        Object.Persistent = true;
        if (_instance is { Alive: true })
            Object.Destroy();
        else
            _instance = (T)this;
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
