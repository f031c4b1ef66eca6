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
    public static IEnumerable<(string Kind, Vector3 Position, JsonElement Settings)> Read(string path)
    {
        using var file = JsonDocument.Parse(FileHelper.Read(path) ?? throw new IOException("There is no such file"));
        if (!file.RootElement.TryGetProperty("ents", out var kinds))
            yield break;
        foreach (var kind in kinds.EnumerateObject())
        {
            foreach (var settings in kind.Value.EnumerateArray())
                yield return (kind.Name, new Vector3(Number(settings, "x"), 0, Number(settings, "z")), settings);
        }

        // Other tools write numbers as strings, and leave out zeros.
        static float Number(JsonElement settings, string name) => settings.TryGetProperty(name, out var number)
            && float.TryParse(number.ToString(), CultureInfo.InvariantCulture, out float value) ? value : 0;
    }

    /// <summary>Creates figures for all objects, turned to the camera.</summary>
    /// <returns>The parent of the figures. If the file is damaged, only the objects before the damage are created.</returns>
    internal static SceneObject Show(string path, Transform parent)
    {
        var root = new SceneObject("PrefabRoot", parent);
        try
        {
            foreach (var (kind, position, settings) in Read(path))
                CreateFigure(kind, position, settings, root.Transform);
        }
        catch (Exception e) when (e is JsonException or KeyNotFoundException or InvalidOperationException or IOException)
        {
            Log.Error($"Some objects of \"{path}\" can't be loaded", e);
        }
        return root;
    }

    static void CreateFigure(string kind, Vector3 position, JsonElement settings, Transform parent)
    {
        // As in the game, objects without images of their own look like all units of their kind.
        var figure = settings.TryGetProperty("build", out var build)
            ? AnimationManager.Instance.GetJAnimGoByAsset(build.GetString()!, bLoadAsync: false, bIsUI: true)
            : AnimationManager.Instance.GetJAnimGoByBuild(kind, bLoadAsync: false, bIsUI: true);
        figure.Name = kind;
        figure.Transform.SetParent(parent);
        figure.Transform.Position = position;
        figure.Transform.EulerAngles = Camera.Main?.Transform.EulerAngles ?? Vector3.Zero;
        figure.Transform.LocalScale = new Vector3(UnitSkinBase.ModelScale);
        var renderer = figure.Get<JAnimRender>()!;
        if (settings.TryGetProperty("bank", out var bank))
            renderer.SetBank(bank.GetString()!);
        if (settings.TryGetProperty("animname", out var animation))
            UtilFunc.PlayAni(figure, animation.GetString()!, isLoop: false);
        renderer.ShowAtOnce();
    }
}
