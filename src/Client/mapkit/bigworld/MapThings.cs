using System.Numerics;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>What stands on a map from the beginning, as pictures turned to the camera.</summary>
static class MapThings
{
    /// <summary>The game shows all its units at this size.</summary>
    const float Scale = 0.6f;

    /// <param name="path">Of the file that the game reads them from.</param>
    /// <returns>The object below which they stand; what is damaged in the file costs the rest of it.</returns>
    public static SceneObject Show(string path, Transform parent)
    {
        var root = new SceneObject("PrefabRoot", parent);
        try
        {
            using var file = JsonDocument.Parse(FileHelper.Read(path) ?? throw new IOException("There is no such file"));
            foreach (var kind in file.RootElement.GetProperty("ents").EnumerateObject())
            {
                foreach (var thing in kind.Value.EnumerateArray())
                    Stand(kind.Name, thing, root.Transform);
            }
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or IOException)
        {
            Log.Error($"The things of \"{path}\" can't all be shown", e);
        }
        return root;
    }

    static void Stand(string kind, JsonElement thing, Transform parent)
    {
        var shown = new SceneObject(kind, parent);
        shown.Transform.Position = new Vector3(thing.GetProperty("x").GetSingle(), 0, thing.GetProperty("z").GetSingle());
        shown.Transform.EulerAngles = Camera.Main?.Transform.EulerAngles ?? Vector3.Zero;
        shown.Transform.LocalScale = new Vector3(Scale);
        UtilFunc.CreateJAnirender(shown, Text("build"), Text("bank"));
        if (thing.TryGetProperty("animname", out var animation))
        {
            UtilFunc.PlayAni(shown, animation.GetString()!, isLoop: false);
            shown.Get<JAnimRender>()!.ShowAtOnce();
        }

        string Text(string name) => thing.TryGetProperty(name, out var text) ? text.GetString()! : kind;
    }
}
