using System.Numerics;
using Engine;
using Engine.Assets;
using Engine.Graphics;
using Engine.Scenes;

namespace Game;

/// <summary>Helpers for authoring tools.</summary>
public static class GK
{
    const float PortLength = 6;
    static readonly List<Vector2> points = [];

    static readonly Dictionary<Type, string> extensions = new()
    {
        [typeof(ObjectTemplate)] = ".prefab", [typeof(Material)] = ".mat", [typeof(Texture)] = ".png",
    };

    /// <summary>Loads a resource by its path without extension. Null if there is none.</summary>
    public static T? TryLoadResource<T>(string path) where T : class
    {
        string file = path + extensions.GetValueOrDefault(typeof(T), ".json");
        return RM.GetInstance().CheckResExists(file.ToLowerInvariant()) ? RM.GetInstance().LoadResource<T>(file, refCount: 1) : null;
    }

    /// <inheritdoc cref="TryLoadResource"/>
    /// <returns>Null if there is none. A warning is logged.</returns>
    public static T? LoadResource<T>(string path) where T : class
    {
        var found = TryLoadResource<T>(path);
        if (found == null)
            Log.Warning($"Cannot load resource {typeof(T).Name} \"{path}\"");
        return found;
    }

    /// <summary>Creates an object from a template. Null if there is no such template.</summary>
    public static SceneObject? TryLoadGameObject(string path) => TryLoadResource<ObjectTemplate>(path)?.Instantiate();

    public static T GetOrAddComponent<T>(SceneObject o) where T : Component, new() => o.GetOrAdd<T>();

    /// <returns>Null if the index is out of range.</returns>
    public static T? SafeGetElement<T>(T[]? arr, int element) => arr == null ? default : arr.ElementAtOrDefault(element);

    public static T[] EnumValues<T>() where T : struct, Enum => Enum.GetValues<T>();

    /// <summary>Shuffles a list so that no element keeps its position.</summary>
    public static void ShuffleByList<T>(List<T> list)
    {
        for (int i = 0; i < list.Count - 1; i++)
        {
            int later = Dice.Range(i + 1, list.Count);
            (list[i], list[later]) = (list[later], list[i]);
        }
    }

    /// <summary>
    /// Destroys an object at the end of the frame, or immediately while authors are editing: otherwise, it could still be saved.
    /// </summary>
    public static void Destroy(SceneObject? o)
    {
        if (EditorState.IsEditing)
            o?.DestroyNow();
        else
            o?.Destroy();
    }

    public static void DestroyAllChildren(SceneObject parent) => DestroyAllChildren(parent.Transform);

    /// <summary>Removes all children immediately, even if they are destroyed later.</summary>
    public static void DestroyAllChildren(Transform parent)
    {
        while (parent.Children.Count > 0)
        {
            var child = parent.Children[0];
            child.SetParent(null);
            Destroy(child.Object);
        }
    }

    /// <summary>Returns the names of an object and all its parents, separated by slashes.</summary>
    public static string Fullname(SceneObject? o) =>
        o == null ? "null" : o.Transform.Parent is { } parent ? $"{Fullname(parent.Object)}/{o.Name}" : o.Name;

    /// <inheritdoc cref="SetParent(Transform?, Transform?, bool)"/>
    public static void SetParent(SceneObject? t, SceneObject? parent, bool keepWorldPos) =>
        SetParent(t?.Transform, parent?.Transform, keepWorldPos);

    /// <param name="parent">Null for the top of the scene.</param>
    /// <param name="keepWorldPos">
    /// Whether to keep the position in the world instead of the position relative to the parent.
    /// </param>
    public static void SetParent(Transform? t, Transform? parent, bool keepWorldPos) => t?.SetParent(parent, keepWorldPos);

    /// <param name="recursive">Whether to search all descendants, depth first.</param>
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

    /// <returns>-1 if there is no such layer.</returns>
    public static int LayerId(string name) => Layers.Find(name);

    /// <summary>Returns the corners of a link between two nodes in the graph editor.</summary>
    /// <param name="height">For links that lead to the left: their vertical distance from the target.</param>
    /// <returns>A list that the next call reuses: copy it to keep the points.</returns>
    public static List<Vector2> ClacLinePoint(Vector2 src, Vector2 dest, out bool vertical, int height, bool bSelected)
    {
        vertical = true;
        points.Clear();
        points.Add(src);
        points.Add(src with { X = src.X + PortLength });
        if (src.X > dest.X && !bSelected)
        {
            float between = dest.Y >= src.Y ? dest.Y - height : dest.Y + height;
            points.Add(new Vector2(src.X + PortLength, between));
            points.Add(new Vector2(dest.X - PortLength, between));
            points.Add(dest with { X = dest.X - PortLength });
        }
        else
            points.Add(new Vector2(src.X + PortLength, dest.Y));
        points.Add(dest);
        return points;
    }
}
