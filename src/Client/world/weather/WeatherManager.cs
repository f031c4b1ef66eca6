/*
 * Keeps at most one weather, under a root object of its own. Enabling a template removes the
 * previous weather, instantiates the new one below a fresh root, and replaces its plain settings
 * component with a WeatherObjCtrl that holds the same values. Disabling destroys the root and
 * forgets the path.
 */
using System.Reflection;
using Engine;
using Engine.Assets;
using Engine.Scenes;

namespace Game;

/// <summary>Creates the weather of the current level from a template.</summary>
[ForScripts]
public sealed class WeatherManager
{
    string prefabPathName = "";
    SceneObject? root;

    public static WeatherManager Instance => Singletons.Get<WeatherManager>();

    public Transform? Root => root?.Transform;

    public WeatherObjCtrl? WeatherObj { get; private set; }

    public Transform? TerrainLightMapObjTransform => WeatherObj?.mTerrainLightMapObj?.Transform;

    /// <summary>Does nothing if the template is already active.</summary>
    public void Enable(string prefabPathName)
    {
        if (prefabPathName == this.prefabPathName)
            return;
        // This also clears the stored path, so after a failed load the same path is tried again.
        Disable();
        if (RM.GetInstance().LoadResource<ObjectTemplate>(prefabPathName) is not { } template)
        {
            Log.Error($"The weather template \"{prefabPathName}\" is missing");
            return;
        }
        root = new SceneObject("__TerrainLightMap") { Persistent = true };
        var weather = template.Instantiate(root.Transform);
        WeatherObj = new WeatherObjCtrl();
        if (weather.Get<WeatherObj>() is { } values)
        {
            // The values must be there before the controller is added, because its OnStart builds
            // the colour tables from them.
            CopyFields(values, WeatherObj);
            values.Destroy();
        }
        weather.Add(WeatherObj);
        this.prefabPathName = prefabPathName;
    }

    public void Disable()
    {
        prefabPathName = "";
        WeatherObj = null;
        root?.DestroyNow();
        root = null;
    }

    static void CopyFields(WeatherObj from, WeatherObjCtrl to)
    {
        // WeatherObjCtrl inherits these fields, so they can be set on it directly. Textures and
        // templates are shared, not cloned.
        foreach (var field in typeof(WeatherObj).GetFields(BindingFlags.Instance | BindingFlags.Public))
            field.SetValue(to, field.GetValue(from));
    }
}
