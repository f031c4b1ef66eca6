using System.Globalization;
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>The objects that are on a map from the start.</summary>
public static class MapScenery
{
    /// <summary>Reads the objects from one of the game's files.</summary>
    /// <returns>The element with the object's settings is valid only until the next object is read.</returns>
    public static IEnumerable<(string Kind, Vector3 Place, JsonElement Thing)> Read(string path)
    {
        using var file = JsonDocument.Parse(FileHelper.Read(path) ?? throw new IOException("There is no such file"));
        if (!file.RootElement.TryGetProperty("ents", out var kinds))
            yield break;
        foreach (var kind in kinds.EnumerateObject())
        {
            foreach (var thing in kind.Value.EnumerateArray())
                yield return (kind.Name, new Vector3(Number(thing, "x"), 0, Number(thing, "z")), thing);
        }

        // Other tools write numbers as strings, and leave out zeros.
        static float Number(JsonElement thing, string name) => thing.TryGetProperty(name, out var number)
            && float.TryParse(number.ToString(), CultureInfo.InvariantCulture, out float value) ? value : 0;
    }

    /// <summary>Creates figures for all objects, turned to the camera.</summary>
    /// <returns>The parent of the figures. If the file is damaged, only the objects before the damage are created.</returns>
    internal static SceneObject Show(string path, Transform parent)
    {
        var root = new SceneObject("PrefabRoot", parent);
        try
        {
            foreach (var (kind, place, thing) in Read(path))
                Stand(kind, place, thing, root.Transform);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or IOException)
        {
            Log.Error($"The things of \"{path}\" can't all be shown", e);
        }
        return root;
    }

    static void Stand(string kind, Vector3 place, JsonElement thing, Transform parent)
    {
        var shown = new SceneObject(kind, parent);
        shown.Transform.Position = place;
        shown.Transform.EulerAngles = Camera.Main?.Transform.EulerAngles ?? Vector3.Zero;
        shown.Transform.LocalScale = new Vector3(UnitSkinBase.ModelScale);
        UtilFunc.CreateJAnirender(shown, Text("build"), Text("bank"));
        if (thing.TryGetProperty("animname", out var animation))
        {
            UtilFunc.PlayAni(shown, animation.GetString()!, isLoop: false);
            shown.Get<JAnimRender>()!.ShowAtOnce();
        }

        string Text(string name) => thing.TryGetProperty(name, out var text) ? text.GetString()! : kind;
    }
}
