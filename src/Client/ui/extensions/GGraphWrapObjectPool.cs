using System.Numerics;
using Engine.Assets;
using Engine.Scenes;
using Engine.Ui;

namespace Game;

/// <summary>Scene objects for windows, such as effects and figures. Their names are what they were made from.</summary>
/// <param name="manager">Those that wait stand under it.</param>
[ForScripts]
public sealed class GGraphWrapObjectPool(SceneObject manager) : CommonPool<SceneObject>
{
    /// <param name="callback">Called at once if one waits, otherwise when it is loaded.</param>
    /// <param name="graph">Where it will be shown.</param>
    public void GetObject(
        string url, Action<SceneObject, GGraph, Vector3, Vector3> callback, GGraph graph, Vector3 position, Vector3 scale)
    {
        if (url.Length == 0)
            return;
        if (Take(url) is { } waiting)
        {
            waiting.Transform.SetParent(null, keepWorldPlace: false);
            callback(waiting, graph, position, scale);
            return;
        }
        RM.GetInstance().LoadResourceAsync<ObjectTemplate>(url, template =>
        {
            if (template == null || graph.Disposed)
                return;
            var made = template.Instantiate();
            made.Name = url;
            callback(made, graph, position, scale);
        }, 0, 1);
    }

    public override string GetUrl(SceneObject obj) => obj.Name;

    public override bool ReturnObject(SceneObject obj)
    {
        obj.Transform.SetParent(manager.Transform, keepWorldPlace: false);
        return base.ReturnObject(obj);
    }

    public override void Clear()
    {
        foreach (var waiting in _pool.Values.SelectMany(idle => idle))
            waiting.Destroy();
        base.Clear();
    }
}
