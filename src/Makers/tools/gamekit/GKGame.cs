using System.Collections;
using Engine.Scenes;

namespace Game;

/// <summary>Base of a small game of its own, for trying something out.</summary>
public class GKGame : Component
{
    public virtual void Init() => InitRoot();

    /// <summary>Makes what everything else hangs on.</summary>
    protected virtual void InitRoot() { }
}

/// <summary>A game of which there is one. Several kinds share the scene's object "Game".</summary>
public abstract class SingletonGame<T> : GKGame where T : SingletonGame<T>, new()
{
    static T? instance;

    /// <summary>On the object of the scene, else on that of a template, else on a new one.</summary>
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

/// <summary>Loads what a game needs before it begins, and survives the change of scenes.</summary>
public class GKGamePreload : Component
{
    /// <summary>The last one that has started.</summary>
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
