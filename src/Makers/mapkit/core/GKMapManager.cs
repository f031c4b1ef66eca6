using System.Text;
using System.Text.Json;
using Engine;
using Engine.Scenes;
using Game;

namespace GKMap;

/// <summary>
/// The current map, its modules and its settings. Objects that aren't in the scene are created when they are needed.
/// </summary>
public sealed class GKMapManager
{
    const string MapRoot = "MapRoot";
    const string ModuleRoot = "ModuleRoot";
    const string ResourceRoot = "ResourceRoot";
    const string SettingsPath = "Settings/GKMapSettings.json";

    GKMapSettingBase? loadedSettings;
    GKMapMapBase? curMap;
    SceneObject? mapObj;
    GKMapModuleManager? moduleManager;
    GKMapResourceManager? resourceManager;

    /// <summary>A test run has triggered something that only servers can do.</summary>
    public event Action<string>? Reported;

    public static GKMapManager Instance => Singletons.Get<GKMapManager>();

    /// <summary>The authors' settings, or the defaults.</summary>
    public GKMapSettingBase Settings => loadedSettings ??= LoadSettings();

    /// <summary>Despite the name, all layers except the ground's, with one bit each.</summary>
    public int TerrainLayerMask => ~(1 << Settings.TerrainLayer);

    /// <summary>The map in the scene. Its saved data is loaded first.</summary>
    public GKMapMapBase? CurMap
    {
        get
        {
            if (curMap is { Alive: true })
                return curMap;
            curMap = MapObj.Get<GKMapMapBase>();
            curMap?.DeserializeData();
            return curMap;
        }
        set => curMap = value;
    }

    public SceneObject MapObj
    {
        get
        {
            if (mapObj is { Alive: true })
                return mapObj;
            mapObj = FindOrMake(MapRoot);
            mapObj.GetOrAdd<GKMapManagerRuntime>();
            return mapObj;
        }
    }

    public GKMapModuleManager ModuleManager => moduleManager is { Alive: true }
        ? moduleManager
        : moduleManager = FindOrMake(ModuleRoot).GetOrAdd<GKMapModuleManager>();

    public GKMapResourceManager ResourceManager => resourceManager is { Alive: true }
        ? resourceManager
        : resourceManager = FindOrMake(ResourceRoot).GetOrAdd<GKMapResourceManager>();

    /// <summary>Removes the map and its modules from the scene.</summary>
    public void RestoreScene()
    {
        MapObj.DestroyNow();
        ModuleManager.Object.DestroyNow();
    }

    /// <summary>Shows the map as it was last saved.</summary>
    public void ApplyData()
    {
        CurMap?.DeserializeData();
        CurMap?.ShowMap();
    }

    public void Report(string message) => Reported?.Invoke(message);

    static SceneObject FindOrMake(string name) => World.Find(name) ?? new SceneObject(name);

    static GKMapSettingBase LoadSettings()
    {
        var settings = new GKMapSettings();
        try
        {
            if (FileHelper.Read(SettingsPath) is { } file)
            {
                string text = Encoding.UTF8.GetString(file);
                SavedObject.Read(text, settings);

                // Older files don't have the outer object.
                SavedObject.Read(text, settings.mapSettingBase);
            }
        }
        catch (Exception e) when (e is JsonException or IOException or UnauthorizedAccessException)
        {
            Log.Error($"The settings \"{SettingsPath}\" can't be loaded", e);
        }
        return settings.mapSettingBase;
    }
}
