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
        foreach (var kind in file.RootElement.GetProperty("ents").EnumerateObject())
        {
            foreach (var thing in kind.Value.EnumerateArray())
                yield return (kind.Name, new Vector3(thing.GetProperty("x").GetSingle(), 0, thing.GetProperty("z").GetSingle()), thing);
        }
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
