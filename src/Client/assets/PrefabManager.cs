using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>Reuses scene objects, by the key of their template or by type.</summary>
public class PrefabManager
{
    /// <summary>The maximum number of idle objects per key or type. Further objects are destroyed.</summary>
    const int MaxIdle = 11;

    readonly Dictionary<string, Stack<SceneObject>> prefabMap = [];
    SceneObject? prefabPool;

    /// <summary>The types of objects without a template.</summary>
    public enum GAMEOBJECT_TYPE
    {
        DEFAULT_EMPTY,

        /// <summary>The parent of a unit's animation.</summary>
        JRENDER_ROOT,
        ATTACK_SYMBOLS,
    }

    /// <summary>The inactive parent of all idle objects.</summary>
    public SceneObject PrefabPool
    {
        get
        {
            if (prefabPool is not { Alive: true })
                prefabPool = new SceneObject("__PrefabPool") { Persistent = true, Active = false };
            return prefabPool;
        }
    }

    public SceneObject GetPrefab(string pathName) => GetPrefab(pathName, out _) ?? new SceneObject(pathName);

    public SceneObject? GetPrefab(string pathName, out bool success)
    {
        var found = Pop(pathName) ?? RM.GetInstance().LoadResource<ObjectTemplate>(pathName)?.Instantiate();
        success = found != null;
        if (found != null)
            found.Name = pathName;
        return found;
    }

    public void Push(SceneObject? gameObject)
    {
        if (gameObject is not { Alive: true })
            return;
        gameObject.Transform.SetParent(PrefabPool.Transform);
        if (!prefabMap.TryGetValue(gameObject.Name, out var idle))
            prefabMap[gameObject.Name] = idle = new Stack<SceneObject>();

        // Otherwise, two users would get the same object.
        if (idle.Contains(gameObject))
            Log.Error($"{gameObject.Name} was returned to its pool twice; the second time is ignored");
        else if (idle.Count < MaxIdle)
            idle.Push(gameObject);
        else
            gameObject.DestroyNow();
    }

    public SceneObject PopEmptyGameObject(GAMEOBJECT_TYPE type)
    {
        var found = Pop(type.ToString()) ?? new SceneObject(type.ToString());
        found.Layer = 0;
        return found;
    }

    public void PushEmptyGameObject(SceneObject? gameObject, GAMEOBJECT_TYPE type)
    {
        if (gameObject == null)
            return;
        gameObject.Name = type.ToString();
        Push(gameObject);
    }

    /// <returns>Always 0, which the caller can store as the new handle.</returns>
    public uint CancelPrefab(uint handleID)
    {
        if (handleID != 0)
            RM.GetInstance().CancelLoading(handleID);
        return 0;
    }

    public void Destroy()
    {
        foreach (var idle in prefabMap.Values)
        {
            foreach (var gameObject in idle)
                gameObject.DestroyNow();
        }
        prefabMap.Clear();
    }

    /// <summary>Returns an idle object with a reset transform, or null if there is none or it was destroyed.</summary>
    SceneObject? Pop(string key)
    {
        if (!prefabMap.TryGetValue(key, out var idle) || !idle.TryPop(out var gameObject) || !gameObject.Alive)
            return null;
        gameObject.Transform.Reset();
        return gameObject;
    }
}
