using System.Collections;
using Engine.Scenes;

namespace Game;

/// <summary>The base of small games for experiments.</summary>
public class GKGame : Component
{
    public virtual void Init() => InitRoot();

    /// <summary>Creates the root of the game.</summary>
    protected virtual void InitRoot() { }
}

/// <summary>A game with a single instance. Different games can share the scene object "Game".</summary>
public abstract class SingletonGame<T> : GKGame where T : SingletonGame<T>, new()
{
    static T? instance;

    /// <summary>Created on first use: on an existing object, an object from the template, or a new one.</summary>
    public static T Instance
    {
        get
        {
            if (instance is not { Alive: true })
            {
                var root = World.Find("Game") ?? GK.TryLoadGameObject("Prefabs/Manager/Game") ?? new SceneObject("");
                root.Name = "Game";
                instance = root.GetOrAdd<T>();
            }
            return instance;
        }
    }
}

/// <summary>Preloads resources for a game. It survives scene changes.</summary>
public class GKGamePreload : Component
{
    /// <summary>The instance that was started last.</summary>
    public static GKGamePreload? instance { get; private set; }

    protected override void OnStart()
    {
        instance = this;
        Object.Persistent = true;
        StartRoutine(Preload());
    }

    protected virtual IEnumerator Preload()
    {
        yield return null;
    }
}
