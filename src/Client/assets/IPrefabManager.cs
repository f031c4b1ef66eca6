using Engine.Scenes;

namespace Game;

/// <summary>Keeps scene objects for their next use, so that they needn't be made from their templates again.</summary>
public interface IPrefabManager
{
    /// <summary>An object made from the template of that key, perhaps used before; an empty one without a template.</summary>
    SceneObject GetPrefab(string pathName);

    /// <summary>As the other, but none when there is no template.</summary>
    SceneObject? GetPrefab(string pathName, out bool success);

    /// <summary>Gives one back under the key that is its name.</summary>
    void Push(SceneObject? gameObject);

    SceneObject PopEmptyGameObject(PrefabManager.GAMEOBJECT_TYPE type);

    void PushEmptyGameObject(SceneObject? gameObject, PrefabManager.GAMEOBJECT_TYPE type);

    /// <summary>Cancels a load by its batch id; 0 is none.</summary>
    uint CancelPrefab(uint handleID);

    /// <summary>Ends all that are kept.</summary>
    void Destroy();
}
