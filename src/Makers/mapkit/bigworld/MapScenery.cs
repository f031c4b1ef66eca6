using System.Globalization;
using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>What stands on a map from the beginning.</summary>
public static class MapScenery
{
    /// <param name="path">Of the file that the game reads them from.</param>
    /// <returns>Each with all that the file says of it, which can be read until the next one comes.</returns>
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

        // Some tools write numbers as texts, and leave out a 0.
        static float Number(JsonElement thing, string name) => thing.TryGetProperty(name, out var number)
            && float.TryParse(number.ToString(), CultureInfo.InvariantCulture, out float value) ? value : 0;
    }

    /// <summary>Shows them as pictures turned to the camera.</summary>
    /// <returns>The object below which they stand; what is damaged in the file costs the rest of it.</returns>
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
