using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The objects that exist only during a test run: the player and everything that was spawned.</summary>
public sealed class GKMapResourceManager : Component
{
    public readonly List<GKMapResourceBase> resources = [];

    /// <summary>Creates a resource without starting it.</summary>
    public static T GetResource<T>(string resourceKey) where T : GKMapResourceBase, new()
    {
        var resource = new T();
        resource.Init(resourceKey);
        GKMapManager.Instance.ResourceManager.resources.Add(resource);
        return resource;
    }

    public void Kill(GKMapResourceBase resource)
    {
        resource.ResourceDestroy();
        resources.Remove(resource);
    }

    public void KillAllRes()
    {
        for (int i = resources.Count - 1; i >= 0; i--)
            resources[i].ResourceDestroy();
        resources.Clear();
    }
}

public class GKMapResourceBase
{
    public SceneObject? go;

    /// <summary>"player", or the name of the spawned object.</summary>
    public string resourceKey = "";

    /// <summary>Free for other code to use.</summary>
    public string state = "";

    public virtual void Init(string _resourceKey) => resourceKey = _resourceKey;

    /// <summary>Makes the object a child of the resource manager. Its position in the world doesn't change.</summary>
    public virtual void ResourceStart() => go?.Transform.SetParent(GKMapManager.Instance.ResourceManager.Transform);

    public virtual void ChangeState(string _state) => state = _state;

    /// <summary>Doesn't destroy the object: it belongs to the code that created it.</summary>
    public virtual void ResourceDestroy() => go = null;
}

/// <summary>A spawned object with one of the game's animations.</summary>
public sealed class GKMapAnimResource : GKMapResourceBase
{
    public override void Init(string _resourceKey)
    {
        base.Init(_resourceKey);
        go = new SceneObject(_resourceKey, GKMapManager.Instance.ResourceManager.Transform);
        UtilFunc.CreateJAnirender(go, _resourceKey, _resourceKey);
    }

    public override void ResourceDestroy()
    {
        go?.DestroyNow();
        base.ResourceDestroy();
    }
}
