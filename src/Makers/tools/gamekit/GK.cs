using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>What makers' tools share.</summary>
public static class GK
{
    const float Port = 6;
    static readonly List<Vector2> points = [];

    /// <summary>A resource by its path without an ending; when there is none, the log says so.</summary>
    public static T? LoadResource<T>(string path) where T : class
    {
        string file = path + (typeof(T) == typeof(ObjectTemplate) ? ".prefab" : ".json");
        if (RM.GetInstance().CheckResExists(file.ToLowerInvariant()))
            return RM.GetInstance().LoadResource<T>(file, 1);
        Log.Warning($"Cannot load resource {typeof(T).Name} \"{path}\"");
        return null;
    }

    /// <summary>At once while makers work on the scene, so that they see and save what is left; else when the frame ends.</summary>
    public static void Destroy(SceneObject? o)
    {
        if (EditorState.IsEditing)
            o?.DestroyNow();
        else
            o?.Destroy();
    }

    /// <summary>Destroys all below an object, which has no children from then on.</summary>
    public static void DestroyAllChildren(Transform parent)
    {
        while (parent.Children.Count > 0)
        {
            var child = parent.Children[0];
            child.SetParent(null);
            Destroy(child.Object);
        }
    }

    /// <summary>The corners of a link in a graph, from the right side of one box to the left side of another.</summary>
    /// <param name="height">How far a link that runs back to the left keeps away from the boxes.</param>
    /// <returns>The same list each time: whoever keeps the points copies them.</returns>
    public static List<Vector2> ClacLinePoint(Vector2 src, Vector2 dest, out bool vertical, int height, bool bSelected)
    {
        vertical = true;
        points.Clear();
        points.Add(src);
        points.Add(src with { X = src.X + Port });
        if (src.X > dest.X && !bSelected)
        {
            float between = dest.Y >= src.Y ? dest.Y - height : dest.Y + height;
            points.Add(new Vector2(src.X + Port, between));
            points.Add(new Vector2(dest.X - Port, between));
            points.Add(dest with { X = dest.X - Port });
        }
        else
            points.Add(new Vector2(src.X + Port, dest.Y));
        points.Add(dest);
        return points;
    }
}
