using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>What came onto the map while it is tried out: the player, and what the map itself lets appear.</summary>
public sealed class GKMapResourceManager : Component
{
    public readonly List<GKMapResourceBase> resources = [];

    /// <summary>Adds a new one, which isn't started yet.</summary>
    public static T GetResource<T>(string resourceKey) where T : GKMapResourceBase, new()
    {
        var made = new T();
        made.Init(resourceKey);
        GKMapManager.Instance.ResourceManager.resources.Add(made);
        return made;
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

    /// <summary>What it is: "player", or the name of an object that the map lets appear.</summary>
    public string resourceKey = "";

    /// <summary>For whoever has a use for it.</summary>
    public string state = "";

    public virtual void Init(string _resourceKey) => resourceKey = _resourceKey;

    /// <summary>Puts its object among the others that came onto the map. It stays where it is.</summary>
    public virtual void ResourceStart() => go?.Transform.SetParent(GKMapManager.Instance.ResourceManager.Transform);

    public virtual void ChangeState(string _state) => state = _state;

    /// <summary>Its object stays: it belongs to whoever made it.</summary>
    public virtual void ResourceDestroy() => go = null;
}

/// <summary>A figure of the game that the map itself lets appear.</summary>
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
