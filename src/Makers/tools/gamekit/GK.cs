using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>What makers' tools share.</summary>
public static class GK
{
    const float Port = 6;
    static readonly List<Vector2> points = [];

    static readonly Dictionary<Type, string> endings = new()
    {
        [typeof(ObjectTemplate)] = ".prefab", [typeof(Material)] = ".mat", [typeof(Texture)] = ".png",
    };

    /// <summary>A resource by its path without an ending, if there is one.</summary>
    public static T? TryLoadResource<T>(string path) where T : class
    {
        string file = path + endings.GetValueOrDefault(typeof(T), ".json");
        return RM.GetInstance().CheckResExists(file.ToLowerInvariant()) ? RM.GetInstance().LoadResource<T>(file, 1) : null;
    }

    /// <inheritdoc cref="TryLoadResource"/>
    /// <returns>None, and a line in the log, when there is none.</returns>
    public static T? LoadResource<T>(string path) where T : class
    {
        var found = TryLoadResource<T>(path);
        if (found == null)
            Log.Warning($"Cannot load resource {typeof(T).Name} \"{path}\"");
        return found;
    }

    /// <summary>Adds what a template makes to the scene, if there is such a template.</summary>
    public static SceneObject? TryLoadGameObject(string path) => TryLoadResource<ObjectTemplate>(path)?.Instantiate();

    public static T GetOrAddComponent<T>(SceneObject o) where T : Component, new() => o.GetOrAdd<T>();

    /// <returns>None for places outside the array.</returns>
    public static T? SafeGetElement<T>(T[]? arr, int element) => arr == null ? default : arr.ElementAtOrDefault(element);

    public static T[] EnumValues<T>() where T : struct, Enum => Enum.GetValues<T>();

    /// <summary>Nothing stays where it was, unless it is alone.</summary>
    public static void ShuffleByList<T>(List<T> list)
    {
        for (int i = 0; i < list.Count - 1; i++)
        {
            int later = Dice.Range(i + 1, list.Count);
            (list[i], list[later]) = (list[later], list[i]);
        }
    }

    /// <summary>At once while makers work on the scene, so that they see and save what is left; else when the frame ends.</summary>
    public static void Destroy(SceneObject? o)
    {
        if (EditorState.IsEditing)
            o?.DestroyNow();
        else
            o?.Destroy();
    }

    public static void DestroyAllChildren(SceneObject parent) => DestroyAllChildren(parent.Transform);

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

    /// <summary>The names from the top of the scene down to an object, with slashes between them.</summary>
    public static string Fullname(SceneObject? o) =>
        o == null ? "null" : o.Transform.Parent is { } parent ? $"{Fullname(parent.Object)}/{o.Name}" : o.Name;

    /// <inheritdoc cref="SetParent(Transform?, Transform?, bool)"/>
    public static void SetParent(SceneObject? t, SceneObject? parent, bool keepWorldPos) =>
        SetParent(t?.Transform, parent?.Transform, keepWorldPos);

    /// <param name="parent">None for the top of the scene.</param>
    /// <param name="keepWorldPos">It stays where it is in the world, and not where it is relative to its parent.</param>
    public static void SetParent(Transform? t, Transform? parent, bool keepWorldPos) => t?.SetParent(parent, keepWorldPos);

    /// <param name="recursive">Not only its children: what is below one comes before the next.</param>
    public static SceneObject? FindChild(SceneObject? root, string name, bool ignoreCase, bool recursive)
    {
        var comparison = ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
        foreach (var child in root?.Transform.Children ?? [])
        {
            var found = child.Object.Name.Equals(name, comparison) ? child.Object
                : recursive ? FindChild(child.Object, name, ignoreCase, recursive) : null;
            if (found != null)
                return found;
        }
        return null;
    }

    /// <returns>-1 when no layer has that name.</returns>
    public static int LayerId(string name) => Layers.Number(name);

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
