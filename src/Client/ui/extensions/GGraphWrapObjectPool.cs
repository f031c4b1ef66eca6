using System.Numerics;
using Engine.Assets;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Pools scene objects for windows, such as effects and figures. The name of each object is the URL of its template.</summary>
/// <param name="manager">The parent of unused objects.</param>
[ForScripts]
public sealed class GGraphWrapObjectPool(SceneObject manager) : CommonPool<SceneObject>
{
    /// <param name="callback">Called at once if the pool has an unused object with this URL, otherwise after loading the template.</param>
    /// <param name="graph">The graph that will show the object.</param>
    public void GetObject(
        string url, Action<SceneObject, GGraph, Vector3, Vector3> callback, GGraph graph, Vector3 position, Vector3 scale)
    {
        if (url.Length == 0)
            return;
        if (Take(url) is { } pooled)
        {
            pooled.Transform.SetParent(null, keepWorldPlace: false);
            callback(pooled, graph, position, scale);
            return;
        }
        RM.GetInstance().LoadResourceAsync<ObjectTemplate>(url, template =>
        {
            if (template == null || graph.Disposed)
                return;
            var created = template.Instantiate();
            created.Name = url;
            callback(created, graph, position, scale);
        });
    }

    public override string GetUrl(SceneObject obj) => obj.Name;

    public override bool ReturnObject(SceneObject obj)
    {
        obj.Transform.SetParent(manager.Transform, keepWorldPlace: false);
        return base.ReturnObject(obj);
    }

    public override void Clear()
    {
        foreach (var unused in _pool.Values.SelectMany(objects => objects))
            unused.Destroy();
        base.Clear();
    }
}
