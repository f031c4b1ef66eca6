using System.Numerics;
using Engine.Ui;

namespace Game;

/// <summary>Moves and scales UI objects. A copy ("agent") can be scaled instead, so that it covers the object's neighbours.</summary>
[ForScripts]
public static class GObjectExtension
{
    /// <summary>The copies, and the objects that they follow.</summary>
    static readonly Dictionary<GObject, GObject> scaleAgentDic = [];

    /// <summary>Reused in each frame, because <see cref="Update"/> changes the dictionary.</summary>
    static readonly List<GObject> agentsToUpdate = [];

    /// <param name="sibling">The copy is inserted directly behind this object.</param>
    /// <returns>The copy; null if the object isn't from a package.</returns>
    public static GObject? ScaleBiggerUsingAgent(this GObject obj, GObject sibling, float scale, float duration, float delay)
    {
        const string name = "DragDropScaleAgent";
        if (obj.ResourceUrl is not { } url || sibling.Parent is not { } parent)
            return null;
        if (GameApp.Instance.FairyManager.objPool.GetObject(url) is not { } agent)
            return null;
        agent.Name = name;
        agent.Home = GRoot.Instance;
        agent.Touchable = false;
        agent.Pivot = new Vector2(0.5f);
        agent.PivotAsAnchor = true;
        agent.SetScale(1, 1);
        parent.AddChildAt(agent, parent.GetChildIndex(sibling));
        scaleAgentDic[agent] = obj;
        Follow(agent, obj);
        Scale(agent, scale, duration, delay);
        return agent;
    }

    public static void ScaleToOriginReturnAgent(this GObject agent, float duration)
    {
        if (!scaleAgentDic.Remove(agent))
            return;
        GTween.KillAll(agent);
        Scale(agent, 1, duration, delay: 0).OnComplete(_ => ReturnToPool(agent));
    }

    public static void DoScale(this GObject obj, Action? completed, float scale, float duration, float delay) =>
        Scale(obj, scale, duration, delay).OnComplete(_ => completed?.Invoke());

    public static void DoMove(this GObject obj, Action? completed, float x, float y, float duration, float delay) =>
        Animate(obj, () => obj.XY, now => obj.XY = now, new Vector2(x, y), duration, delay).OnComplete(_ => completed?.Invoke());

    /// <summary>The root doesn't count as an ancestor.</summary>
    public static bool IsChildOf(this GObject? obj, GObject? ancestor)
    {
        if (obj == null || ancestor == null)
            return false;
        for (var parent = obj.Parent; parent is not (null or GRoot); parent = parent.Parent)
        {
            if (parent == ancestor)
                return true;
        }
        return false;
    }

    /// <summary>Called in each frame: moves the copies to their objects, and removes those of disposed objects.</summary>
    public static void Update()
    {
        if (scaleAgentDic.Count == 0)
            return;
        agentsToUpdate.AddRange(scaleAgentDic.Keys);
        foreach (var agent in agentsToUpdate)
        {
            if (!scaleAgentDic.TryGetValue(agent, out var obj))
                continue;
            if (!obj.Disposed)
            {
                Follow(agent, obj);
                continue;
            }
            scaleAgentDic.Remove(agent);
            GTween.KillAll(agent);
            ReturnToPool(agent);
        }
        agentsToUpdate.Clear();
    }

    static GTween Scale(GObject obj, float scale, float duration, float delay) => Animate(
        obj, () => new Vector2(obj.ScaleX, obj.ScaleY), now => obj.SetScale(now.X, now.Y), new Vector2(scale), duration, delay);

    /// <summary>Starts with the value after the delay, so that scripts can start several animations that follow each other.</summary>
    static GTween Animate(GObject obj, Func<Vector2> get, Action<Vector2> set, Vector2 end, float duration, float delay)
    {
        Vector2? start = null;
        return GTween.To(0, 1, duration).SetDelay(delay).SetTarget(obj)
            .OnUpdate(tween => set(Vector2.Lerp(start ??= get(), end, tween.Value)));
    }

    static void Follow(GObject agent, GObject obj)
    {
        var middle = obj.LocalToRoot(agent.Size / 2);
        agent.XY = agent.Parent == null ? middle : GRoot.Instance.TransformPoint(middle, agent.Parent);
    }

    static void ReturnToPool(GObject agent)
    {
        agent.RemoveFromParent();
        if (!GameApp.Instance.FairyManager.objPool.ReturnObject(agent))
            agent.Dispose();
    }
}
